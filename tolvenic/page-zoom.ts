/** The zoom of a window's pages, and the three actions over it. 100 % is the size at which the page fits the window. */
import { trustHTML } from '@ember/template';
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';
import { Action, type ActionInit } from './action.ts';

const STEPS = [50, 67, 80, 90, 100, 110, 125, 150, 175, 200, 250, 300] as const;

/** Less than one notch of a mouse wheel, in pixels. */
const WHEEL_STEP = 40;

/** Narrower desks have no column of cards. */
const ROOM_FOR_NOTES = 760;

/** On the element that scrolls the pages: lets them fit its width. */
export const fitPages = modifier((desk: HTMLElement) => {
  const fit = () => {
    desk.style.setProperty('--desk-width', `${desk.clientWidth}px`);
    desk.classList.toggle('is-narrow', desk.clientWidth < ROOM_FOR_NOTES);
  };
  const sizes = new ResizeObserver(fit);
  sizes.observe(desk);
  fit();
  return () => sizes.disconnect();
});

export class ZoomManager {
  /** In per cent. */
  @tracked zoom = 100;
  private turned = 0;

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

  /** For `wheel` events: with Ctrl or Cmd, the wheel zooms instead of scrolling. A touchpad sends many small turns for one step. */
  handleMouseZoom = (event: WheelEvent): void => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    this.turned = Math.sign(this.turned) === Math.sign(event.deltaY) ? this.turned + event.deltaY : event.deltaY;
    if (Math.abs(this.turned) < WHEEL_STEP) return;
    if (this.turned < 0) this.zoomIn();
    else this.zoomOut();
    this.turned = 0;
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
