/** Makes editors as wide as the text of a printed page, and those of headers and bodies as tall. All lengths are in pixels. */
import { ContextPlugin, Plugin } from 'ckeditor5';
import type { PageDimensionsConfig } from '../../editor/editor-config.ts';
import type { PageDimensions as PageDimensionsPlugin } from '../../editor/editor-plugins.ts';

/** Margins in twips or pixels. */
export interface PageSides {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
  /** Distance from the edge of the page. */
  readonly header: number;
  readonly footer: number;
}

interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** Fires "updateDimensions". Without a page size it answers nothing. */
export class PageDimensionsContext extends ContextPlugin {
  static get pluginName() {
    return 'PageDimensionsContext' as const;
  }
  private size: PageSize | undefined;
  private sides: PageSides = { top: 0, right: 0, bottom: 0, left: 0, header: 0, footer: 0 };

  get pageDimensions(): PageSize | undefined {
    return this.size;
  }
  set pageDimensions(size: PageSize | undefined) {
    this.size = size;
    this.fire('updateDimensions');
  }

  get margins(): PageSides {
    return this.sides;
  }
  set margins(margins: PageSides) {
    this.sides = margins;
    this.fire('updateDimensions');
  }

  /** The margins stay with their edges when the paper is turned. */
  getEditorWidth(isLandscape: boolean): number | undefined {
    return isLandscape ? this.between('height', 'top', 'bottom') : this.between('width', 'left', 'right');
  }
  getEditorHeight(isLandscape: boolean): number | undefined {
    return isLandscape ? this.between('width', 'left', 'right') : this.between('height', 'top', 'bottom');
  }
  getHeaderHeight(): number | undefined {
    return this.size && this.sides.top;
  }
  getFooterHeight(): number | undefined {
    return this.size && this.sides.bottom;
  }
  getFooterOffset(): number | undefined {
    return this.size && this.sides.footer;
  }

  /** The height of an editor with these settings, and of its picture while the text sleeps: else the page would jump when it wakes. */
  getLeastHeight({ updateHeight, heightAdjustment = 0 }: PageDimensionsConfig, isLandscape = false): number | undefined {
    if (updateHeight === 'header') return this.getHeaderHeight();
    const height = updateHeight === true ? this.getEditorHeight(isLandscape) : undefined;
    return height && height + heightAdjustment;
  }

  private between(length: keyof PageSize, start: keyof PageSides, end: keyof PageSides): number | undefined {
    return this.size && this.size[length] - this.sides[start] - this.sides[end];
  }
}

export class PageDimensions extends Plugin implements PageDimensionsPlugin {
  static get pluginName() {
    return 'PageDimensions' as const;
  }
  static get requires() {
    return [PageDimensionsContext] as const;
  }
  private isTurned = false;

  get isLandscape(): boolean {
    return this.isTurned;
  }
  set isLandscape(isLandscape: boolean) {
    this.isTurned = isLandscape;
    this.update();
  }

  afterInit(): void {
    this.listenTo(this.page, 'updateDimensions', () => this.update());
    this.update();
  }

  private get page(): PageDimensionsContext {
    return this.editor.plugins.get(PageDimensionsContext);
  }

  private update(): void {
    const config = this.editor.config.get('pageDimensions') ?? {};
    if (!config.updateWidth && !config.updateHeight) return;
    const { page, isLandscape } = this;
    const { view } = this.editor.editing;
    view.change((writer) => {
      const set = (style: string, pixels: number | undefined) => {
        const root = view.document.getRoot()!;
        if (pixels === undefined) writer.removeStyle(style, root);
        else writer.setStyle(style, `${pixels}px`, root);
      };
      if (config.updateWidth) set('width', page.getEditorWidth(isLandscape));
      if (config.updateHeight) set('min-height', page.getLeastHeight(config, isLandscape));
    });
  }
}
