/** Asks the page to open the structure behind a picture. Bubbles from the editor's element. */
import type { Editor, ModelElement } from 'ckeditor5';

export interface OpenChemicalDataOptions {
  readonly data: Uint8Array;
  /** Content type of the structure. */
  readonly format: string;
  readonly targetEditor: Editor;
  /** The picture, which gets the changed structure. */
  readonly targetElement: ModelElement;
}

export class OpenChemicalDataEvent extends Event implements OpenChemicalDataOptions {
  static readonly type = 'openchemicaldata';

  readonly data: Uint8Array;
  readonly format: string;
  readonly targetEditor: Editor;
  readonly targetElement: ModelElement;

  constructor({ data, format, targetEditor, targetElement }: OpenChemicalDataOptions) {
    super(OpenChemicalDataEvent.type, { bubbles: true });
    this.data = data;
    this.format = format;
    this.targetEditor = targetEditor;
    this.targetElement = targetElement;
  }
}
