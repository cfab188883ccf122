/** The numbered labels of equations, images and tables in the specification. Numbers count per label name, in document order. */
import type { Editor, ModelElement, ViewElement } from 'ckeditor5';
import type { Taggable } from '../../editor/taggable.ts';
import type { TaggableObject } from './tagging-service.ts';

export interface Label extends TaggableObject {
  readonly tagType: 'label';
  readonly id: string;
  readonly name: string;
  /** 0 before the first numbering. */
  readonly number: number;
  readonly node: ModelElement;
  readonly viewNode: ViewElement | undefined;
  readonly containingEditor: Editor;
}

export interface LabelsManager {
  readonly labels: readonly Label[];
  readonly labelNames: readonly string[];
  initialize(): void;
  getTaggables(): readonly Taggable[];
  updateNumbers(): void;
  clearLabelsCache(): void;
}
