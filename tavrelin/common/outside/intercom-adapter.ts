/** The support chat, as the commands of its messenger. */
import { openSupportChat, type ChatCommand } from './support-chat.ts';
import type { UsageEvent } from './usage-event.ts';

export class IntercomAdapter {
  private readonly send: ChatCommand;

  constructor(appId: string) {
    this.send = openSupportChat(appId);
  }

  boot(settings: Readonly<Record<string, unknown>>): void {
    this.send('boot', settings);
  }

  update(settings: Readonly<Record<string, unknown>>): void {
    this.send('update', settings);
  }

  show(): void {
    this.send('show');
  }

  trackEvent({ event, ...properties }: UsageEvent): void {
    this.send('trackEvent', event, properties);
  }

  /** Ends the chat until it is booted again. */
  clearStorage(): void {
    this.send('shutdown');
  }
}
