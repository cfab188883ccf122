/**
 * In claims and the abstract "a lever" can become "a lever (12)" and back: the tag of a term is exchanged with one of
 * the part that has the same name.
 */
import { renderingNames } from '../../document-services/base/tag-rendering.ts';
import { nameKey } from '../../document-services/references/reference-text.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { isExcludedPartRendering, isPluralPartRendering, type PartWording } from '../../drawings/figures/part-wordings.ts';
import type { TagData } from '../../editor/tag-data.ts';
import type { Tag, Taggable } from '../../editor/taggable.ts';
import { isCapitalised } from '../../editor/tagging/capitals.ts';
import { isInStruckText } from '../../editor/tagging/struck-text.ts';
import { changeTexts, type ChangedText } from '../../editor/fields/change-texts.ts';

type Document = Pick<ServicesManager, 'terms' | 'parts' | 'spec' | 'claims'>;

/** One wording that is tagged, and what can take its place. */
export interface TagReplacement {
  readonly from: Taggable;
  readonly to: Taggable;
  readonly uses: readonly { readonly text: ChangedText; readonly tag: Tag }[];
}

/** `isAnyTagged` is false when there was nothing to look a counterpart up for. */
export interface FoundReplacements {
  readonly isAnyTagged: boolean;
  readonly replacements: readonly TagReplacement[];
}

export function findTermsToNumber(document: Document): FoundReplacements {
  const { terms, parts } = document;
  const partNames = Map.groupBy(parts.parts, ({ nameRichText }) => nameKey(nameRichText));
  return find(document, ({ type, value, rendering }) => {
    const term = type === 'term' ? terms.terms.find(({ tagValue }) => tagValue === value) : undefined;
    const [part] = (term && partNames.get(nameKey(term.richText))) ?? [];
    const wording: PartWording = rendering === renderingNames.termPlural ? 'parenthesesPlural' : 'parentheses';
    return term && { from: term.getRendering(rendering ?? 'default'), to: part?.getRendering(wording) };
  });
}

export function findPartsToUnnumber(document: Document): FoundReplacements {
  const { terms, parts } = document;
  return find(document, ({ type, value, rendering = 'default' }) => {
    const part = type === 'drawingObject' ? parts.findPartById(value) : undefined;
    if (!part?.nameRichText || isExcludedPartRendering(rendering)) return undefined;
    const term = terms.getTerm(part.nameRichText);
    return {
      from: part.getRendering(rendering),
      to: term?.getRendering(isPluralPartRendering(rendering) ? renderingNames.termPlural : 'default'),
    };
  });
}

type Counterparts = { readonly from: Taggable | undefined; readonly to: Taggable | undefined } | undefined;

function find({ claims, spec }: Document, findCounterparts: (tag: TagData) => Counterparts): FoundReplacements {
  const found = new Map<Taggable, { to: Taggable; uses: TagReplacement['uses'][number][] }>();
  let isAnyTagged = false;
  const abstract = spec.fields.filter(({ section }) => section?.options.isAbstract);
  for (const text of [...claims.claims.map(({ body }) => body), ...abstract.map((field) => field.text)]) {
    const { tags, model } = text.content;
    for (const tag of tags) {
      const { from, to } = findCounterparts(tag.tagData) ?? {};
      if (!from || isInStruckText(model, tag.createRange(model))) continue;
      isAnyTagged = true;
      if (!to?.matchingText) continue;
      const replacement = found.get(from) ?? { to, uses: [] };
      replacement.uses.push({ text, tag });
      found.set(from, replacement);
    }
  }
  return { isAnyTagged, replacements: Array.from(found, ([from, rest]) => ({ from, ...rest })) };
}

/** The result takes all of it back, except in texts that were edited since: it says how many those are. */
export function replaceTags(replacements: readonly TagReplacement[]): () => number {
  const uses = replacements.flatMap(({ to, uses }) => uses.map((use) => ({ ...use, to })));
  const byText = Map.groupBy(uses, ({ text }) => text);
  return changeTexts(byText.keys(), (text) => {
    const { editor, model } = text.content;
    model.change(() => {
      for (const { tag, to } of byText.get(text)!) {
        const capitalizeFirstChar = isCapitalised(tag.nodes.map(({ data }) => data).join(''));
        editor.execute('insertTag', to, tag.createRange(model), { applyGrammar: true, capitalization: { capitalizeFirstChar } });
      }
    });
  });
}
