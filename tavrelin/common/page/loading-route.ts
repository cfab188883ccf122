/** A route that shows a loading message for as long as it is active. */
import Route from '@ember/routing/route';
import { service } from '@ember/service';
import type { StatusMessage, SystemMessages } from '../status-message.ts';

export class LoadingRoute extends Route {
  @service('system-message') declare private readonly systemMessage: SystemMessages;
  private message: StatusMessage | undefined;

  override activate(): void {
    this.message = this.systemMessage.loading();
  }

  override deactivate(): void {
    this.message?.dismiss();
  }
}
