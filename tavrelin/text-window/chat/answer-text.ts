/** Answers of language models as the chat shows them and as the document takes them. */
import { textParagraph } from '../../common/text/html-text.ts';

export const paragraphsOf = (answer: string): readonly string[] => answer.split(/\n+/).filter((line) => line.trim());

/** What looks like markup in it is text. */
export const answerToHtml = (answer: string): string => paragraphsOf(answer).map(textParagraph).join('');

/** One line of what went wrong; the rest of an unexpected error is for the support. */
export const failureLine = (errorMessage: string): string => errorMessage.replace(/^\w*Error: /, '').split('\n')[0]!;
