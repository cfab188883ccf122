/**
 * Runs the messenger of the support chat in a frame without an origin: its code comes from outside, and this page holds the bridge to the disk.
 * Commands wait until the frame is there.
 */
import { environment } from '../environment.ts';
import frameScript from './support-chat-frame.js?url&no-inline';

export type ChatCommand = (command: string, ...args: unknown[]) => void;

/** What the frame tells: it is ready, or its messenger opened or closed. */
type FrameMessage = 'ready' | 'open' | 'closed';

let command: ChatCommand | undefined;

/** There is one messenger in a page. Without an address of it, commands lead nowhere. */
export function openSupportChat(appId: string): ChatCommand {
  return (command ??= openFrame(appId));
}

function openFrame(appId: string): ChatCommand {
  const { supportChat } = environment.deployment;
  if (!supportChat) return () => {};
  const frame = document.createElement('iframe');
  frame.title = 'Support chat';
  frame.className = 'zq-support-chat';
  frame.setAttribute('sandbox', 'allow-scripts allow-forms allow-popups');
  const script = document.createElement('script');
  script.src = new URL(frameScript, location.href).href;
  script.dataset.messenger = `${supportChat}/${encodeURIComponent(appId)}`;
  frame.srcdoc = `<!doctype html><title>Support chat</title><body>${script.outerHTML}`;

  const waiting: unknown[][] = [];
  let isReady = false;
  const post = (message: unknown[]) => frame.contentWindow?.postMessage(message, '*');
  window.addEventListener('message', ({ source, data }: MessageEvent<FrameMessage>) => {
    if (source !== frame.contentWindow) return;
    if (data === 'ready') {
      isReady = true;
      waiting.splice(0).forEach(post);
    } else frame.classList.toggle('is-open', data === 'open');
  });
  document.body.append(frame);
  return (...message) => {
    const settings = message[1] as { hide_default_launcher?: boolean } | undefined;
    // where no button is, the frame must not take the clicks
    if (settings?.hide_default_launcher !== undefined) frame.classList.toggle('has-launcher', !settings.hide_default_launcher);
    if (isReady) post(message);
    else waiting.push(message);
  };
}
