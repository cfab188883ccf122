import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { accessibilityFindings } from '../tests/accessibility.ts';
import { fakeShell } from '../tests/fake-bridge.ts';
import { fakeServer } from '../tests/fake-server.ts';
import { setupWindow, visit } from '../tests/page.ts';

setupWindow();
beforeEach(() => page.viewport(1024, 700));
afterEach(() => document.documentElement.removeAttribute('style'));

const screens = ['/splash', '/login', '/landing', '/new-file', '/spellchecker-tools'];

test.each(screens.flatMap((path) => ['light', 'dark'].map((scheme) => [path, scheme] as const)))(
  'nothing on %s is out of reach (%s)',
  async (path, scheme) => {
    document.documentElement.style.colorScheme = scheme;
    fakeShell.answers.getAvailableUpdateVersion = () => '4.0.0';
    fakeShell.answers.listWordsInSpellCheckerDictionary = () => ['poppet'];
    fakeServer({ 'https://app.kelvo.test/app_config.json': { app: {} } });
    await visit(path);
    expect(await accessibilityFindings()).toEqual([]);
  },
);
