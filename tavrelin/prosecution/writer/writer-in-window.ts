/** Between a response that is written and its window: the menus, and what other windows send. */
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';
import type { EditorPlace } from '../../../shell/ipc/events.ts';
import { afterTyping } from '../../common/page/after-typing.ts';
import type { AppMenu } from '../../common/menus/menu-item.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { OpenResponse } from './open-response.ts';

export class WriterInWindow {
  @tracked private menu: (() => AppMenu) | undefined;
  private response!: OpenResponse;

  readonly onActions = (
    actions: { readonly appMenu: AppMenu['appMenu']; readonly appMenuOverrides: AppMenu['overrides'] },
    response: OpenResponse,
  ): void => {
    this.response = response;
    queueMicrotask(() => {
      this.menu = afterTyping((): AppMenu => ({ appMenu: actions.appMenu, overrides: actions.appMenuOverrides }));
    });
  };
  readonly appMenuFactory = (): AppMenu => this.menu?.() ?? { appMenu: [] };

  readonly showPlace = (place: EditorPlace): void => this.response.showPlace(place);

  readonly listen = modifier(() => {
    const stops = [
      shellBridge.addIpcEventListener('scroll-to', (target) => this.response.scrollTo(target)),
      shellBridge.addIpcEventListener('scroll-to-editor-range', this.showPlace),
      shellBridge.addIpcEventListener('insert-chemdraw-structure', (...structure) => void this.response.insertStructure(...structure)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  });
}
