/** A place in the page for what has to be laid out to be measured, and that nobody sees. */
export class HiddenMeasureDiv {
  readonly el = document.createElement('div');

  constructor() {
    Object.assign(this.el.style, { position: 'fixed', left: '200vw', visibility: 'hidden' });
    document.body.append(this.el);
  }

  destroy(): void {
    this.el.remove();
  }

  /** Its content can still be used. */
  returnAndDestroy(): HTMLDivElement {
    this.destroy();
    return this.el;
  }
}
