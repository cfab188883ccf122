/** Installs the crash-report client, starts it in production, and tells it who is signed in. */
import type ApplicationInstance from '@ember/application/instance';
import { crashReportClient } from '../common/outside/crash-report-client.ts';
import { environment } from '../common/environment.ts';
import { setReporting } from '../../tolvenic/reporting.ts';
import { addBreadcrumb, captureException, getErrorReporter, setErrorReporter } from '../common/report.ts';
import type AppConfigService from '../services/app-config.ts';
import type CrashReportService from '../services/crash-report.ts';

export function initialize(application: ApplicationInstance): void {
  if (!getErrorReporter()) setErrorReporter(crashReportClient);
  setReporting({ captureException, addBreadcrumb });
  if (environment.environment === 'production') {
    const crashReport = application.lookup('service:crash-report') as CrashReportService;
    crashReport.enable({ endpoint: environment.deployment.crashReports, version: environment.APP.version });
  }
  const appConfig = application.lookup('service:app-config') as AppConfigService;
  const setUser = () => {
    const user = appConfig.currentUser;
    if (user) crashReportClient.setUser({ id: user.id, email: user.email });
    return user;
  };
  if (!setUser()) appConfig.on('set-config', setUser);
}
