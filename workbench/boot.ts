import '../tarnel/kit.css';
import './workbench.css';
import Application from '@ember/application';
import Router from '@ember/routing/router';
import { Workbench } from './workbench.gts';

class WorkbenchRouter extends Router {
  override location = 'none';
}

class App extends Application {
  override modules = { './router': { default: WorkbenchRouter }, './templates/application': { default: Workbench } };
}

App.create({});
