import './no-shell.ts';
import '../tarnel/kit.css';
import './workbench.css';
import Application from '@ember/application';
import Router from '@ember/routing/router';
import Service from '@ember/service';
import { HeldInput } from '../tavrelin/document-services/session/held-input.ts';
import AutoTextService from '../tavrelin/services/auto-text.ts';
import ContextMenuService from '../tavrelin/services/context-menu.ts';
import EditorService from '../tavrelin/services/editor.ts';
import MetricsService from '../tavrelin/services/metrics.ts';
import SystemMessageService from '../tavrelin/services/system-message.ts';
import VorlaneService from '../tavrelin/services/vorlane.ts';
import { DocumentPage } from './pages/document.gts';
import { DrawingsPage } from './pages/drawings.gts';
import { EpProsecutionPage } from './pages/ep-prosecution.gts';
import { ToolsPage } from './pages/tools.gts';
import { UsProsecutionPage } from './pages/us-prosecution.gts';
import { Workbench } from './workbench.gts';

new HeldInput(); // what is typed while a text wakes

class WorkbenchRouter extends Router {
  override location = 'none';
}

/** By the word in their address. */
const windows = {
  'us-prosecution': UsProsecutionPage,
  'ep-prosecution': EpProsecutionPage,
  tools: ToolsPage,
  document: DocumentPage,
  drawings: DrawingsPage,
};

/** An organisation with all that can be drawn. */
class SampleConfigService extends Service {
  readonly features = { DrawingStyles: true };
}

class App extends Application {
  override modules = {
    './router': { default: WorkbenchRouter },
    './templates/application': {
      default: Object.entries(windows).find(([name]) => location.search.includes(name))?.[1] ?? Workbench,
    },
    './services/app-config': { default: SampleConfigService },
    './services/backend': { default: Service },
    './services/auto-text': { default: AutoTextService },
    './services/context-menu': { default: ContextMenuService },
    './services/editor': { default: EditorService },
    './services/file': { default: Service },
    './services/metrics': { default: MetricsService },
    './services/system-message': { default: SystemMessageService },
    './services/vorlane': { default: VorlaneService },
  };
}

App.create({});
