/*
 * Checks the order in which `getConfig` looks for a value, first without and then with environment
 * variables, and how their text is converted.
 */
import { expect, test, vi } from 'vitest';
import { getConfig } from './configuration.ts';

test('a configuration key is read from the environment, else from the caller, else from its default', () => {
  expect([getConfig('showDevTools'), getConfig('logLevel'), getConfig('updateChannel', 'beta')]).toEqual([false, 'verbose', 'beta']);
  vi.stubEnv('KELVO_SHOW_DEV_TOOLS', '1');
  vi.stubEnv('KELVO_EXPOSE_GC', 'false');
  // Stays the text "7", while the port below becomes a number.
  vi.stubEnv('KELVO_UPDATE_CHANNEL', '7');
  vi.stubEnv('KELVO_REMOTE_DEBUGGING_PORT', '9222');
  expect([getConfig('showDevTools'), getConfig('exposeGC'), getConfig('updateChannel', 'beta'), getConfig('remoteDebuggingPort')]).toEqual([
    true,
    false,
    '7',
    9222,
  ]);
});
