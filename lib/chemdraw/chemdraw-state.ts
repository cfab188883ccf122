/** The structure editor of a page, once it is there, and whether something in it is selected. */
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../tolvenic/reporting.ts';

type Answer<Value> = Value | Promise<Value>;

/** The calls of a structure editor that we use. */
export interface ChemdrawInstance {
  readonly api2: {
    readonly drawing: {
      setCDXML(cdxml: string): Answer<void>;
      /** Base64 of CDX bytes. */
      setBase64CDX(cdx: string): Answer<void>;
      isEmpty(): Answer<boolean>;
      getCDXML(): Answer<string>;
      getSVG(): Answer<string>;
    };
    readonly selection: {
      isEmpty(): Answer<boolean>;
      getCDXML(): Answer<string>;
      getSVG(): Answer<string>;
      onChange?: (() => void) | undefined;
    };
  };
}

export class ChemdrawState {
  chemdraw: ChemdrawInstance | undefined;
  @tracked isSelectionEmpty = true;
  private settle!: (chemdraw: ChemdrawInstance) => void;
  readonly chemdrawPromise = new Promise<ChemdrawInstance>((settle) => (this.settle = settle));

  resolveChemdraw(chemdraw: ChemdrawInstance): void {
    this.chemdraw = chemdraw;
    const { selection } = chemdraw.api2;
    selection.onChange = () => {
      Promise.resolve(selection.isEmpty()).then((isEmpty) => (this.isSelectionEmpty = isEmpty), captureException);
    };
    this.settle(chemdraw);
  }
}
