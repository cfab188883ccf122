/** The `context-menu` service listens from the first menu on. */
import type ApplicationInstance from '@ember/application/instance';

export function initialize(application: ApplicationInstance): void {
  application.lookup('service:context-menu');
}
