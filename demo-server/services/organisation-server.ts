/** The organisation's own server: app configuration, signing in, and its pages for people. */
import { randomUUID } from 'node:crypto';
import { helpPages } from '../../lib/service-interfaces/help-pages.ts';
import { bearer } from '../../lib/service-interfaces/sign-in.ts';
import { formOf, type DemoRequest, type DemoService } from '../answer.ts';
import { demoAppConfig, demoOrganisation, demoPassword, demoUser } from '../organisation.ts';
import type { DemoSettings } from '../settings.ts';

const page = (title: string) => `<!doctype html><title>${title}</title><h1>${title}</h1><p>This is the demo server.`;
const refused = (status: number, error: string) => Response.json({ error }, { status });

export function organisationServer({ settings, signedIn }: { settings: DemoSettings; signedIn: boolean }): DemoService {
  const tokens = new Set<string>();
  const isSignedIn = ({ headers }: DemoRequest) => signedIn || tokens.has(headers.get('Authorization') ?? '');
  /** "app" stands for the organisation before one is chosen. */
  const isKnown = ({ url }: DemoRequest) =>
    /^(app|localhost|127)$/.test(organisationOf(url)) || organisationOf(url) === demoOrganisation.domain;

  return {
    answers: {
      'GET /app_config.json': (request) =>
        isKnown(request) ? { app: demoAppConfig(isSignedIn(request) ? demoUser : undefined) } : refused(404, 'unknown organisation'),

      'POST /oauth/token': async (request) => {
        const form = await formOf(request);
        const { id, secret } = settings.signInClient;
        if (form.get('client_id') !== id || form.get('client_secret') !== secret) return refused(400, 'invalid_client');
        if (form.get('username') !== demoUser.email || form.get('password') !== demoPassword) return refused(401, 'invalid_grant');
        const token = randomUUID();
        tokens.add(bearer(token));
        return { access_token: token };
      },

      'POST /oauth/service-token': (request) => (isSignedIn(request) ? { token: randomUUID() } : refused(401, 'not signed in')),

      'GET /signin/find/': page('Find my organization'),
      'GET /password-reset/': page('Reset my password'),
      ...Object.fromEntries(Object.values(helpPages).map((path) => [`GET ${path}`, page('Help')])),
      'GET /profile/': page(`${demoUser.first_name} ${demoUser.last_name}`),
    },
  };
}

function organisationOf(url: URL): string {
  return url.hostname.split('.')[0]!;
}
