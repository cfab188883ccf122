/** The steps of a method claim as a flowchart has them: a short text for the box, and a sentence that describes it. */
import { replaceInElementText, textAt } from '../../common/text/element-text.ts';
import { cutTextFrom } from '../visible-text.ts';
import { conjugate, stemVerb } from '../verb-forms.ts';
import { findSteps } from './method-steps.ts';
import { findStepClauses, rewordSteps } from './reword-steps.ts';

export interface ClaimStep {
  /** "Receive a signal from a sensor" */
  readonly $label: HTMLElement;
  /** "In this block, this routine receives a signal from a sensor." */
  readonly $desc: HTMLElement;
}

/** One for each stretch of a paragraph that says what is done. The paragraph stays as it is. */
export function stepsOfParagraph(paragraph: Element): ClaimStep[] {
  return findStepClauses(paragraph.textContent).map(({ start, end, verbs }) => {
    const verbStart = verbs[0]!.start;
    return { $label: labelOf(cut(paragraph, verbStart, end)), $desc: toPresentTenseHtml(cut(paragraph, start, end).innerHTML) };
  });
}

/** A paragraph with the text from one offset to another. */
function cut(paragraph: Element, start: number, end: number): HTMLElement {
  const copy = paragraph.cloneNode(true) as HTMLElement;
  cutTextFrom(copy, end);
  const part = document.createElement('p');
  part.append(start ? cutTextFrom(copy, start) : '', ...(start ? [] : copy.childNodes));
  return part;
}

/** What follows "wherein" and the like describes the step. */
const description = /\s*(?:\b(?:wherein|whereby)\b|,\s+(?:the|said|which)\b).*$/is;

function labelOf(element: HTMLElement): HTMLElement {
  // "receiving, by a server, the request"
  const insertion = /^[\w-]+,[^,]*,\s*/.exec(element.textContent)?.[0].length ?? 0;
  replaceInElementText(element, new RegExp(`(?<=^[^]{${insertion},})${description.source}`, 'is'), () => new Text());
  rewordSteps(element, 'infinitive', '');
  replaceInElementText(element, /^./, (letter) => new Text(letter.toUpperCase()));
  return replaceInElementText(element, /(?:\s+(?:and|or))?[\s,;.:]*$/, () => new Text());
}

/** "receiving a signal; and" becomes "In this block, this routine receives a signal." */
export function toPresentTenseHtml(html: string): HTMLElement {
  const paragraph = document.createElement('p');
  paragraph.append(...new DOMParser().parseFromString(`<body>${html}`, 'text/html').body.childNodes);
  const steps = findSteps(paragraph.textContent);
  // "this routine, when the valve is open, closes it"
  const hasIntroduction = /\w.*,\s*$/s.test(paragraph.textContent.slice(0, steps[0]?.offset));
  for (const { normalised, offset } of steps.toReversed()) {
    const stem = stemVerb(normalised)!;
    const start = paragraph.textContent.toLowerCase().indexOf(normalised, offset);
    textAt(paragraph, start, normalised.length)!.replaceWith(new Text(conjugate(stem).present ?? stem));
  }
  paragraph.prepend(
    'In ',
    placeholder('ThisBlock', 'this block'),
    ', ',
    placeholder('ThisRoutine', 'this routine'),
    hasIntroduction ? ', ' : ' ',
  );
  replaceInElementText(paragraph, /\bsaid\b/g, () => new Text('the'));
  replaceInElementText(paragraph, /\s{2,}/g, () => new Text(' '));
  replaceInElementText(paragraph, /[^\w)]*(?:\s+and[^\w)]*)?$/, () => new Text());
  paragraph.append('.'); // not within the last element: a tag keeps only the words of its term
  return paragraph;
}

/** The drawing puts its tags there. */
function placeholder(className: string, text: string): HTMLElement {
  const span = document.createElement('span');
  span.className = className;
  span.textContent = text;
  return span;
}
