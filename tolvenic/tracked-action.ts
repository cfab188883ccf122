/**
 * `{{on "click" (trackedAction "v2.drawings.zoomed" action=this.zoom)}}`: runs the action, then sends the usage event.
 * With `trackInputValue`, the event tells the new value of the field, or the function's first argument.
 */
import Helper from '@ember/component/helper';
import { service } from '@ember/service';
import type { Metrics } from './page-services.ts';

interface Signature {
  Args: {
    Positional: [event: string];
    Named: {
      action?: ((...args: any[]) => unknown) | undefined;
      metricsData?: Readonly<Record<string, unknown>> | undefined;
      trackInputValue?: boolean | undefined;
    };
  };
  Return: (...args: any[]) => void;
}

export class trackedAction extends Helper<Signature> {
  @service declare private metrics: Metrics;

  override compute([event]: [string], { action, metricsData, trackInputValue }: Signature['Args']['Named']) {
    return (...args: unknown[]): void => {
      action?.(...args);
      this.metrics.trackEvent({ event, ...metricsData, ...(trackInputValue && { changedValue: changedValue(args[0]) }) });
    };
  }
}

function changedValue(value: unknown): unknown {
  const input = value instanceof Event ? value.target : undefined;
  if (!(input instanceof HTMLInputElement)) return value;
  return input.type === 'checkbox' ? input.checked : input.value;
}
