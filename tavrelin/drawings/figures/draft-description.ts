/** Drafts what a figure shows: the method of a flowchart, step by step, and the parts of any figure. As HTML with tags, which follow. */
import { articleFor } from '../../claim-language/article-for.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import type { DescriptiveClause } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { Figure } from './figure.ts';
import { isFlowchartStep } from './flowchart-order.ts';
import type { DocumentPart } from './parts-service.ts';
import { conjugateFirstWord, toClause, toSentence } from './phrase-html.ts';

/**
 * One drawn step with what its paragraph needs. A step without a part never becomes a block, as
 * the paragraph's first sentence tags that part.
 */
interface FlowchartBlock {
  readonly part: DocumentPart;
  /** HTML. */
  readonly label: string;
  readonly clauses: readonly DescriptiveClause[];
  /** Part that carries the step out, and the figure that shows it. */
  readonly component: DocumentPart | undefined;
  readonly componentFigure: Figure | undefined;
}

/**
 * Serialized, because the drafts are put together as HTML strings and not as elements.
 */
const tag = (object: Figure | DocumentPart): string => tagHtml(object).outerHTML;
/**
 * The article is chosen from the plain text of the reference, so that markup in it can't hide the
 * word that decides between "a" and "an".
 */
const withArticle = (part: DocumentPart): string => `${articleFor(htmlToPlainText(part.reference))} ${tag(part)}`;

/**
 * The map is built once per sort, so that comparing doesn't search the parts list each time. Both
 * parts must be in that list: a missing one would make the difference NaN and the order
 * meaningless.
 */
const byPlace = ({ service }: Figure) => {
  const places = new Map(service.partsService.parts.map((part, index) => [part, index]));
  return (a: DocumentPart, b: DocumentPart) => places.get(a)! - places.get(b)!;
};

/** One HTML text per paragraph; none for a figure without steps. */
export function draftFlowchartText(figure: Figure): readonly string[] {
  const blocks = blocksOf(figure);
  if (!blocks.length) return [];
  const method = figure.figurePart ? tag(figure.figurePart) : 'routine';
  const introduction =
    `${tag(figure)} illustrates an example ${method} for <mark class="marker-yellow">summary</mark>. ` +
    `Although the example ${method} depicts a particular sequence of operations, the sequence may be altered without departing from the ` +
    'scope of the present disclosure. For example, some of the operations depicted may be performed in parallel or in a different sequence ' +
    `that does not materially affect the function of the ${method}. In other examples, different components of an example device or ` +
    `system that implements the ${method} may perform functions at substantially the same time or in a specific sequence.`;
  return [introduction, ...blocks.map(describeBlock)];
}

/**
 * Ends without a full stop, since a step's label goes on with " at" and its part, while an action
 * clause ends right there.
 */
const include = (html: string): string => `According to some examples, the method includes ${conjugateFirstWord(toClause(html), 'gerund')}`;

function describeBlock({ part, label, clauses, component, componentFigure }: FlowchartBlock): string {
  const sentences = [`${include(label)} at ${tag(part)}.`];
  if (component) {
    const shown = componentFigure ? ` illustrated in ${tag(componentFigure)}` : '';
    sentences.push(`For example, the ${tag(component)}${shown} may ${conjugateFirstWord(toClause(label), 'infinitive')}.`);
  }
  // Clauses whose markup holds only white space are skipped. An action continues the method's
  // wording; any other clause stands as a sentence of its own.
  for (const { html, type } of clauses)
    if (htmlToPlainText(html).trim()) sentences.push(type === 'action' ? `${include(html)}.` : toSentence(html));
  return sentences.join(' ');
}

function blocksOf(figure: Figure): readonly FlowchartBlock[] {
  const { partsService } = figure.service;
  const compare = byPlace(figure);
  return figure.elements
    .filter(isFlowchartStep)
    .flatMap((step) => {
      const part = figure.service.partForCell(step);
      const component = step.descriptivePartID ? partsService.findPartById(step.descriptivePartID) : undefined;
      // An empty array makes `flatMap` drop a step without a part. `component &&` keeps the figure
      // undefined when there is no component.
      return part ? { part, ...textsOf(step), component, componentFigure: component && figureShowing(component, figure) } : [];
    })
    .sort((a, b) => compare(a.part, b.part));
}

const textsOf = ({ label = '', descriptiveClauses: clauses = [] }: ElementCell) => ({ label, clauses });

/** Rather one of the group to which the part belongs. */
function figureShowing(part: DocumentPart, { service }: Figure): Figure | undefined {
  // A part that no cell shows gives undefined here, hence an empty set, no figures and at the end
  // undefined.
  const ids = new Set(service.cellsForPart(part)?.map(({ figureId }) => figureId));
  const shown = service.figures.filter(({ id }) => ids.has(id));
  return shown.find(({ partSeries }) => partSeries === part.series) ?? shown[0];
}

/** "The system comprises a lever 102 and an arm 104." Empty for a figure without parts. */
export function draftPartsSentence(figure: Figure): string {
  // Steps are told by the method's text, so they aren't listed as components. Links stay in
  // without being asked whether they are steps.
  const shown = figure.nonFigureCells
    .filter((cell) => cell.isLink || !isFlowchartStep(cell))
    .map((cell) => figure.service.partForCell(cell));
  // The set names a part once even if several cells show it. The figure's own part is left out, or
  // it would comprise itself.
  const parts = [...new Set(shown)].filter((part) => part !== undefined && part !== figure.figurePart) as DocumentPart[];
  if (!parts.length) return '';
  const items = parts.sort(byPlace(figure)).map(withArticle);
  const last = items.pop()!;
  // `items` has lost its last entry here. One part gives "a lever", two give "a lever and an arm",
  // three give "a lever, an arm, and a spring".
  const list = items.length > 1 ? `${items.join(', ')}, and ${last}` : [...items, last].join(' and ');
  return `The ${figure.figurePart ? tag(figure.figurePart) : 'system'} comprises ${list}.`;
}
