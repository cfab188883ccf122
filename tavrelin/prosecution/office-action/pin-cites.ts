/** Passages of cited documents that an office action points to, by paragraph or by column and line. */
import type { PassageAnnotation } from '../../../lib/service-interfaces/citations.ts';

/** Column and line are one number: column 3, line 4 is 3.04. */
export interface LineSpan {
  readonly start: number;
  readonly end: number;
}

export const columnLine = (column: number, line: number): number => column + line / 100;

/** "3.04-3.10", for the attribute. */
export const lineSpanText = ({ start, end }: LineSpan): string => `${start.toFixed(2)}-${end.toFixed(2)}`;

export function parseLineSpan(text: string): LineSpan | undefined {
  const [, start, end] = /^(\d+\.\d\d)-(\d+\.\d\d)$/.exec(text) ?? [];
  return start && end ? { start: Number(start), end: Number(end) } : undefined;
}

export interface PinCiteParagraphData {
  readonly citation: string;
  readonly paragraphs: readonly number[];
  readonly claims: readonly number[];
}

export interface PinCiteLineData {
  readonly citation: string;
  readonly lines: LineSpan;
  readonly claims: readonly number[];
}

export type PinCiteData = PinCiteParagraphData | PinCiteLineData;

export const isParagraphData = (data: PinCiteData): data is PinCiteParagraphData => 'paragraphs' in data;
export const isLineData = (data: PinCiteData): data is PinCiteLineData => 'lines' in data;

/** By citation id, sorted by place: what the PDF annotation service takes. */
export type CollectedPinCites = Readonly<
  Record<string, { readonly paragraph?: readonly PassageAnnotation[]; readonly line?: readonly PassageAnnotation[] }>
>;
