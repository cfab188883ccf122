import './no-shell.ts';
import '../tarnel/kit.css';
import './workbench.css';
import Application from '@ember/application';
import Router from '@ember/routing/router';
import AutoTextService from '../tavrelin/services/auto-text.ts';
import EditorService from '../tavrelin/services/editor.ts';
import MetricsService from '../tavrelin/services/metrics.ts';
import SystemMessageService from '../tavrelin/services/system-message.ts';
import VorlaneService from '../tavrelin/services/vorlane.ts';
import { DocumentPage } from './pages/document.gts';
import { ToolsPage } from './pages/tools.gts';
import { Workbench } from './workbench.gts';

class WorkbenchRouter extends Router {
  override location = 'none';
}

class App extends Application {
  override modules = {
    './router': { default: WorkbenchRouter },
    './templates/application': {
      default: location.search.includes('tools') ? ToolsPage : location.search.includes('document') ? DocumentPage : Workbench,
    },
    './services/auto-text': { default: AutoTextService },
    './services/editor': { default: EditorService },
    './services/metrics': { default: MetricsService },
    './services/system-message': { default: SystemMessageService },
    './services/vorlane': { default: VorlaneService },
  };
}

App.create({});
