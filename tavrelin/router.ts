/** Routes, and the bundles that load when a route of theirs is entered. */
import EmbroiderRouter from '@embroider/router';

interface Bundle {
  load: () => Promise<{ default: Record<string, unknown> }>;
}
const bundles: Record<string, Bundle> = {};

export default class Router extends EmbroiderRouter {
  override location = 'history';
  override rootURL = '/webapp/';
  /** `drawings` covers `drawings.sheet` and so on. */
  lazyRoute(name: string): Bundle | undefined {
    return bundles[name.split('.')[0]!];
  }
}
Router.map(function () {
  this.route('landing');
});
