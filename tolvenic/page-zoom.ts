/** The zoom of a window's pages, and the three actions over it. 100 % is the size at which the page fits the window. */
import { trustHTML } from '@ember/template';
import { tracked } from '@glimmer/tracking';
import { Action, type ActionInit } from './action.ts';

const STEPS = [50, 67, 80, 90, 100, 110, 125, 150, 175, 200, 250, 300] as const;

export class ZoomManager {
  /** In per cent. */
  @tracked zoom = 100;

  /** For the element around the pages. */
  get style() {
    return trustHTML(`--zoom: ${this.zoom / 100}`);
  }

  zoomIn = (): void => {
    this.zoom = STEPS.find((step) => step > this.zoom) ?? STEPS.at(-1)!;
  };

  zoomOut = (): void => {
    this.zoom = STEPS.findLast((step) => step < this.zoom) ?? STEPS[0];
  };

  reset = (): void => {
    this.zoom = 100;
  };

  /** For `wheel` events: with Ctrl or Cmd, the wheel zooms instead of scrolling. */
  handleMouseZoom = (event: WheelEvent): void => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    if (event.deltaY < 0) this.zoomIn();
    else if (event.deltaY > 0) this.zoomOut();
  };
}

abstract class PageZoomAction extends Action {
  protected readonly zoomManager: ZoomManager;

  constructor(init: ActionInit & { readonly zoomManager: ZoomManager }) {
    super(init);
    this.zoomManager = init.zoomManager;
  }
}

export class PageZoomIn extends PageZoomAction {
  static readonly actionId = 'pageZoomIn';
  exec = (): void => this.zoomManager.zoomIn();
}

export class PageZoomOut extends PageZoomAction {
  static readonly actionId = 'pageZoomOut';
  exec = (): void => this.zoomManager.zoomOut();
}

export class PageZoomReset extends PageZoomAction {
  static readonly actionId = 'pageZoomReset';
  exec = (): void => this.zoomManager.reset();
}

export const pageZoomActions = [PageZoomIn, PageZoomOut, PageZoomReset] as const;
