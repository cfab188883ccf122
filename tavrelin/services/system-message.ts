/** The window's one status message. The newest replaces the one before; loading messages cover the window. */
import Service from '@ember/service';
import { tracked } from '@glimmer/tracking';
import {
  LOADING_TEXT,
  StatusMessage,
  type MessageBody,
  type StatusMessageOptions,
  type StatusMessageType,
  type SystemMessages,
} from '../common/status-message.ts';

export default class SystemMessageService extends Service implements SystemMessages {
  @tracked private shown: StatusMessage | null = null;

  get activeMessage(): StatusMessage | null {
    return this.shown;
  }

  readonly success: SystemMessages['success'] = (message) => this.show('success', optionsOf(message));
  readonly warning: SystemMessages['warning'] = (message) => this.show('warning', optionsOf(message));
  readonly error: SystemMessages['error'] = (message) => this.show('error', optionsOf(message));
  readonly info: SystemMessages['info'] = (message) => this.show('info', optionsOf(message));
  readonly loading: SystemMessages['loading'] = (message) => {
    const {
      body = LOADING_TEXT,
      includeBackdrop = true,
      ...rest
    } = message === undefined ? {} : optionsOf<Partial<StatusMessageOptions>>(message);
    return this.show('loading', { ...rest, body, includeBackdrop });
  };

  readonly dismiss: SystemMessages['dismiss'] = (message) => {
    if (message && message === this.shown) this.shown = null;
  };

  private show(type: StatusMessageType, options: StatusMessageOptions): StatusMessage {
    return (this.shown = new StatusMessage(this, type, options));
  }
}

function optionsOf<Options extends Partial<StatusMessageOptions>>(message: MessageBody | Options): Options {
  return (typeof message === 'string' || 'toHTML' in message ? { body: message } : message) as Options;
}
