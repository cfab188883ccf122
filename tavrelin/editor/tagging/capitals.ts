/** Capitals that a tag takes over from the text it replaces. They are only added: "LED" stays "LED" within a sentence. */
import type { Editor, ModelDocumentFragment, ModelText } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import type { CapitalizationOptions } from '../editor-commands.ts';
import { getRangeText } from '../fields/model-text.ts';

/** A new copy of the content. The formats are laid over its own. */
export function copyWithCapitals(
  { model }: Editor,
  content: ModelDocumentFragment,
  capitalization: CapitalizationOptions = {},
  formats: Readonly<Record<string, unknown>> = {},
): ModelDocumentFragment {
  const nodes = [...content.getChildren()] as ModelText[];
  const text = addCapitals(model, nodes.map(({ data }) => data).join(''), capitalization);
  return model.change((writer) => {
    const copy = writer.createDocumentFragment();
    for (const node of nodes)
      writer.appendText(text.slice(node.startOffset!, node.endOffset!), { ...Object.fromEntries(node.getAttributes()), ...formats }, copy);
    return copy;
  });
}

function addCapitals(
  model: Editor['model'],
  text: string,
  { capitalizeFirstChar = false, matchRange, matchOffset = 0 }: CapitalizationOptions,
): string {
  const letters = text.split('');
  const raise = (place: number) => (letters[place] = letters[place]!.replace(/[a-z]/, (letter) => letter.toUpperCase()));
  if (capitalizeFirstChar && letters.length) raise(0);
  if (!matchRange) return letters.join('');
  // blanks in a row count as one, as in the search
  const pattern = getRangeText(model, matchRange).replace(/\s+/g, ' ');
  for (const { index } of pattern.matchAll(/[A-Z]/g)) {
    if (index + matchOffset >= letters.length) {
      captureException(new Error('cannot find character to capitalize'), { matchOffset, index, range: matchRange.toJSON() });
      break;
    }
    raise(index + matchOffset);
  }
  return letters.join('');
}

/** "Widget", not "WIDGET" or "A". */
export const isCapitalised = (text: string): boolean => /^[A-Z][a-z]/.test(text);
