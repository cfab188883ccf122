/** Made in production builds only: starts the crash-report client, and leaves a trace of what the user drags and drops. */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import Service from '@ember/service';
import { didCancel } from 'ember-concurrency';
import { crashReportClient, type CrashReportOptions } from '../common/outside/crash-report-client.ts';
import { addBreadcrumb, getErrorReporter } from '../common/report.ts';

/** Elements of a drop target's path. */
const LONGEST_PATH = 5;

export default class CrashReportService extends Service {
  constructor(owner?: Owner) {
    super(owner);
    document.addEventListener('dragstart', addDragBreadcrumb);
    document.addEventListener('drop', addDragBreadcrumb, true); // whoever handles a drop may stop it
    registerDestructor(this, () => {
      document.removeEventListener('dragstart', addDragBreadcrumb);
      document.removeEventListener('drop', addDragBreadcrumb, true);
    });
  }

  enable(options: Pick<CrashReportOptions, 'endpoint' | 'version'>): void {
    getErrorReporter()?.init({
      ...options,
      addOns: [crashReportClient.captureConsole(['error'])],
      beforeSend: (report, original) => (isCancelled(original) ? null : report),
    } satisfies CrashReportOptions);
  }
}

/** Work that was called off is no failure: a route change that another one overtook, a cancelled task. */
function isCancelled(error: unknown): boolean {
  return didCancel(error) || (error instanceof Error && error.name === 'TransitionAborted');
}

function addDragBreadcrumb({ type, target, dataTransfer }: DragEvent): void {
  addBreadcrumb({ category: `ui.${type}`, message: `${elementPath(target)} types=${dataTransfer?.types.join(',') ?? ''}` });
}

/** "body > section > div#id.class", outermost first. */
export function elementPath(target: EventTarget | null): string {
  try {
    const path: string[] = [];
    for (let element = target as Element | null; element && path.length < LONGEST_PATH; element = element.parentElement) {
      const id = element.id && `#${element.id}`;
      path.unshift(element.tagName.toLowerCase() + id + Array.from(element.classList, (name) => `.${name}`).join(''));
    }
    return path.join(' > ');
  } catch {
    return '<unknown>';
  }
}
