/** The thing in a claim that the user has selected, as a new claim speaks of it: "a widget" as ", wherein the widget comprises ". */
import type { Editor, ModelElement, ModelRange } from 'ckeditor5';
import { getClaimSubject } from '../../claim-language/claims/claim-subject.ts';
import { opensWithGerund, withArticles } from '../../claim-language/claims/phrase-article.ts';
import { isPluralNoun } from '../../claim-language/noun-forms.ts';
import { matchInElementText } from '../../common/text/element-text.ts';
import { regex } from '../../common/text/regex.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { createTagSpan, TAG_SELECTOR } from '../../editor/tag-data.ts';
import type { Tag } from '../../editor/taggable.ts';
import { getTags } from '../../editor/tagging/tag.ts';

interface Phrase {
  /** With the article that stands before it. */
  readonly text: string;
  readonly tags: readonly Tag[];
}

/** Empty when only blanks and signs are selected. Tags are taken in as a whole. */
export function readPhrase({ model }: Editor, selection: ModelRange): Phrase {
  const touched = getTags(selection.root as ModelElement).filter((tag) => tag.createRange(model).isIntersecting(selection));
  const ranges = [selection, ...touched.map((tag) => tag.createRange(model))];
  const start = ranges.map((range) => range.start).reduce((one, other) => (other.isBefore(one) ? other : one));
  const end = ranges.map((range) => range.end).reduce((one, other) => (other.isAfter(one) ? other : one));
  const selected = getRangeText(model, model.createRange(start, end));
  const [skipped] = /^(?:(?:an?|the|said)\s|[^\w])*/i.exec(selected)!;
  const thing = selected.slice(skipped.length).replace(/[^\w)\]>}]+$/, '');
  const before = getRangeText(model, model.createRange(model.createPositionAt(start.parent, 0), start)) + skipped;
  const article = thing && (/\b(?:an?|the|said)\s+$/i.exec(before)?.[0] ?? '');
  return { text: `${article}${thing}`.replaceAll(/\s+/g, ' '), tags: touched };
}

/** What follows the opening of the new claim. */
export function elaborate({ text, tags }: Phrase, parent: Claim): DocumentFragment {
  const phrase = withArticles(text, parent.claimset.map((claim) => claim.text).join(' '));
  const paragraph = document.createElement('p');
  paragraph.textContent = phrase;
  const byLength = tags
    .map((tag) => ({ tag, text: tag.nodes.map(({ data }) => data).join('') }))
    .sort((a, b) => b.text.length - a.text.length);
  for (const { tag, text } of byLength) {
    const { type, value, rendering = 'default', meta } = tag.tagData;
    const places = matchInElementText(paragraph, regex`/${text}/gE`);
    const place = places.find(({ range }) => !range.startContainer.parentElement!.closest(TAG_SELECTOR));
    place?.replaceWith(createTagSpan(type, value, text, { rendering, ...(meta && { meta }) }));
  }
  const fragment = document.createDocumentFragment();
  fragment.append(', wherein ', ...paragraph.childNodes, ` ${verbFor(phrase, parent)}\u00a0`);
  return fragment;
}

function verbFor(phrase: string, parent: Claim): string {
  const isPlural = /\band\b/i.test(phrase) || (endsInPlural(phrase) && !/\b(?:plurality|multiplicity) of\b/i.test(phrase));
  const verb = isPlural && !opensWithGerund(phrase) ? 'comprise' : 'comprises';
  return withoutArticle(phrase) === elaboratedThing(parent) ? `further ${verb}` : verb;
}

const endsInPlural = (phrase: string): boolean => isPluralNoun(/\w*(?=\W*$)/.exec(phrase)![0]);

const withoutArticle = (phrase: string): string => phrase.replace(/^(?:an?|the|said)\s+/i, '');

/** What the claim itself says more about: in "The valve of claim 1, wherein the lid comprises a seal", the lid. */
function elaboratedThing({ isIndependent, text }: Claim): string {
  const [first = ''] = text.split('\n', 1);
  if (isIndependent) return getClaimSubject(first);
  const things = Array.from(text.matchAll(/\bwherein (?:the|said) ((?:(?!\bwherein\b).)*?) (?:further )?(?:comprises?|includes?)\b/gi));
  return things.at(-1)?.[1] ?? '';
}
