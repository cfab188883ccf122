/** Every screen's address. The code of a document's windows loads when a route of theirs is first entered. */
import EmbroiderRouter from '@embroider/router';
import { environment } from './common/environment.ts';
import { EmptyScreen } from './start/empty-screen.gts';

interface Bundle {
  load: () => Promise<{ default: Record<string, unknown> }>;
}
/** By top-level route. */
const bundles: Record<string, Bundle> = {
  'new-file': bundle('new-file', () => import('./bundles/new-file.ts')),
  'import-application': bundle('import-application', () => import('./bundles/import-application.ts')),
  'content-repository': bundle('content-repository', () => import('./bundles/content-repository.ts')),
  invention: bundle('invention', () => import('./bundles/invention.ts')),
  'us-prosecution': bundle('us-prosecution', () => import('./bundles/us-prosecution.ts')),
  'ep-prosecution': bundle('ep-prosecution', () => import('./bundles/ep-prosecution.ts')),
  'chemdraw-editor': bundle('chemdraw-editor', () => import('./bundles/chemdraw-editor.ts')),
  review: bundle('review', () => import('./bundles/review.ts')),
};

/** A window whose screens are not built yet says so. */
function bundle(name: string, load: Bundle['load']): Bundle {
  return {
    load: async () => {
      const loaded = await load();
      return Object.keys(loaded.default).length ? loaded : { default: { [`./templates/${name}`]: { default: EmptyScreen } } };
    },
  };
}

export default class Router extends EmbroiderRouter {
  override location = environment.locationType;
  override rootURL = environment.routerRootURL;
  /** "invention" covers "invention.document" and so on. */
  lazyRoute(name: string): Bundle | undefined {
    return bundles[name.split('.')[0]!];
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
