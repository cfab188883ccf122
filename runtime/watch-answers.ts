/** Tells when the page of a window stops answering, and when it answers again. */
import type { AppWindow } from './app-window.ts';

const EVERY_MS = 10_000;
const PATIENCE_MS = 5000;

export function watchAnswers(windows: readonly AppWindow[]): void {
  const ask = async (window: AppWindow) => {
    const answers = await window.answersWithin(PATIENCE_MS);
    // whoever looks into a page with the developer tools may hold it
    if (!window.isOpen || window.areDevToolsOpen || answers !== window.isHanging) return;
    window.isHanging = !answers;
    window.emit(answers ? 'responsive' : 'unresponsive');
  };
  setInterval(() => windows.forEach((window) => void ask(window)), EVERY_MS).unref();
}
