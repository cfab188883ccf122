/** Wording of the drafted method text of a flowchart figure. Organisations can bring their own template. */
import type { ModelRange, ModelWriter } from 'ckeditor5';
import type { DocumentPart } from './parts-service.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import type { DescriptiveClause } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { Figure } from './figure.ts';

export interface DescriptionOptions {
  /** Default: the built-in one. */
  readonly flowchartDescriptionTemplate?: DescriptionTemplate;
}

/** Gives the ranges it inserted, in order. */
export type DescriptionTemplate = (data: TemplateData, functions: TemplateFunctions, tag: TemplateTag) => readonly ModelRange[];

export interface TemplateData {
  readonly Figure: Figure;
  /** The figure's own part. */
  readonly Method: DocumentPart | undefined;
  /** In the order of their parts. */
  readonly FlowchartBlocks: readonly FlowchartBlock[];
}

export interface FlowchartBlock {
  readonly figure: Figure;
  readonly cell: ElementCell;
  readonly Block: DocumentPart;
  readonly Label: HtmlPiece | undefined;
  readonly DescriptiveClauses: readonly (HtmlPiece & Pick<DescriptiveClause, 'type'>)[];
  /** Part that carries the step out, and the figure that shows it. */
  readonly Component: DocumentPart | undefined;
  readonly ComponentFigure: Figure | undefined;
}

/** `description` names the piece in error texts. */
export interface HtmlPiece {
  readonly html: string;
  readonly description: 'Label' | 'Description';
}

export interface TextPieceOfTemplate {
  readonly text: string;
  readonly description: string;
}

export type InsertingFunction = (writer: ModelWriter) => ModelRange;
export type TemplatePiece = HtmlPiece | TextPieceOfTemplate | InsertingFunction | ModelRange | string | undefined;

/** Text inside tags is never changed. */
export interface TemplateFunctions {
  highlight(piece: TemplatePiece): InsertingFunction;
  toSentence(piece: TemplatePiece): InsertingFunction;
  toClause(piece: TemplatePiece): InsertingFunction;
  toHtml(piece: TemplatePiece): InsertingFunction;
  conjugateFirstWord(piece: TemplatePiece, form: 'gerund' | 'infinitive'): InsertingFunction;
  tag(object: TaggableObject | undefined, fallback?: string): InsertingFunction;
  startNewParagraph(): void;
}

/** A template tag: line breaks in the literal text don't count. */
export type TemplateTag = (texts: TemplateStringsArray, ...pieces: readonly TemplatePiece[]) => ModelRange[];
