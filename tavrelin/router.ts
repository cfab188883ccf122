/** Every screen's address. The code of a window loads when a route of its is first entered. */
import EmbroiderRouter from '@embroider/router';
import { environment } from './common/environment.ts';

interface Bundle {
  load: () => Promise<{ default: Record<string, unknown> }>;
}
/** By the first route of each window: the document window must not load the code of the others. */
const bundles: Record<string, Bundle> = {
  'new-file': { load: () => import('./bundles/new-file.ts') },
  'import-application': { load: () => import('./bundles/import-application.ts') },
  'content-repository': { load: () => import('./bundles/content-repository.ts') },
  invention: { load: () => import('./bundles/invention.ts') },
  'invention.drawings': { load: () => import('./bundles/invention-drawings.ts') },
  'invention.tools': { load: () => import('./bundles/invention-tools.ts') },
  'us-prosecution': { load: () => import('./bundles/us-prosecution.ts') },
  'us-prosecution.package.tools': { load: () => import('./bundles/us-prosecution-tools.ts') },
  'ep-prosecution': { load: () => import('./bundles/ep-prosecution.ts') },
  'ep-prosecution.tools': { load: () => import('./bundles/ep-prosecution-tools.ts') },
  'chemdraw-editor': { load: () => import('./bundles/chemdraw-editor.ts') },
  review: { load: () => import('./bundles/review.ts') },
  'review.tools': { load: () => import('./bundles/review-tools.ts') },
};

export default class Router extends EmbroiderRouter {
  override location = environment.locationType;
  override rootURL = environment.routerRootURL;
  /** "invention" covers "invention.document" and so on. */
  lazyRoute(name: string): Bundle | undefined {
    return bundles[name] ?? (name.includes('.') ? this.lazyRoute(name.slice(0, name.lastIndexOf('.'))) : undefined);
  }
}

interface RouteMap {
  route(name: string): void;
}

/** Routes that take their own names as their paths. */
function routes(map: RouteMap, names: readonly string[]): void {
  for (const name of names) map.route(name);
}

const OBJECT_KINDS = ['part-names', 'r-groups', 'sequences', 'terms', 'compounds'];

Router.map(function () {
  routes(this, ['splash', 'login', 'landing', 'new-file', 'import-application', 'content-repository', 'spellchecker-tools']);
  this.route('chemdraw-editor', { path: '/application/authoring/chemdraw-editor' });

  this.route('invention', { path: '/application/authoring/invention/' }, function () {
    this.route('document');
    this.route('drawings', function () {
      this.route('sheet');
    });
    this.route('tools', function () {
      this.route('consistency', function () {
        routes(this, OBJECT_KINDS);
      });
      this.route('settings', function () {
        routes(this, ['terms', 'document-styles', 'drawing-styles', 'claims', 'figures', 'flag-preferences', 'range-combo', 'profanity']);
        routes(this, ['generative-ai', 'auto-text', 'preferences', 'user-dictionary']);
      });
      routes(this, ['claim-tree', 'advanced-search', 'drafting-library', 'terms', 'sequences', 'compounds', 'r-groups', 'overview']);
    });
  });

  this.route('us-prosecution', { path: '/application/prosecution' }, function () {
    this.route('fip');
    this.route('package', function () {
      this.route('builder', function () {
        routes(this, ['template', 'add-review-claims', 'review-office-action']);
      });
      this.route('editor', function () {
        routes(this, ['package', 'rejection-navigator', 'response-builder', 'summary']);
      });
      this.route('tools', function () {
        this.route('settings', function () {
          routes(this, ['profanity', 'auto-text', 'claims', 'generative-ai', 'user-dictionary']);
        });
        routes(this, ['boilerplate-inserts', 'claim-tree', 'advanced-search']);
      });
    });
  });

  this.route('ep-prosecution', { path: '/application/ep-prosecution' }, function () {
    this.route('package-builder', function () {
      routes(this, ['claims', 'office-action']);
    });
    this.route('response-builder', function () {
      routes(this, ['files', 'response-writer', 'rejection-navigator']);
    });
    this.route('tools', function () {
      this.route('settings', function () {
        routes(this, ['claims', 'attorney-signature', 'profanity', 'generative-ai', 'auto-text', 'user-dictionary']);
        routes(this, ['document-styles', 'header-footer']);
      });
      this.route('advanced-search');
    });
  });

  this.route('review', { path: '/application/review' }, function () {
    routes(this, ['new-document', 'document']);
    this.route('tools', function () {
      this.route('consistency', function () {
        routes(this, OBJECT_KINDS);
      });
      routes(this, ['overview', 'claim-tree', 'profanity', 'user-dictionary']);
    });
  });
});
