import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test('a user signs in, and the access token is nowhere to be read', async () => {
  await using program = await startProgram({ signedIn: false });
  const page = await program.page('/login');
  await page.getByRole('textbox', { name: 'Domain' }).fill('Demo');
  await page.getByRole('button', { name: 'Continue to sign in' }).click();
  const signIn = async (password: string) => {
    await page.getByLabel('Email').fill('ada@demo.example');
    await page.getByLabel('Password').fill(password);
    await page.getByRole('button', { name: 'Sign in' }).click();
  };
  await signIn('wrong');
  await page.getByText('Unable to sign in with those credentials.').waitFor();
  await program.screenshot(page, 'sign-in');
  await signIn('demo');
  const landing = await program.page('/landing');
  const stored = await landing.evaluate(() => JSON.stringify(localStorage));
  const token = program.server.requests
    .findLast(({ headers }) => headers.has('Authorization'))!
    .headers.get('Authorization')!
    .slice(7);
  expect(stored).toContain('encrypted');
  expect(stored).not.toContain(token);
  await program.screenshot(landing, 'landing');
});

test('an access token of a kelvo: address is in no file', async () => {
  const userData = await mkdtemp(join(tmpdir(), 'kelvo-link-'));
  await using program = await startProgram({ userData, args: ['kelvo://drafting?token=s3cret'] });
  const page = await program.page('/application/authoring/invention/document');
  expect(page.url()).toContain('s3cret');
  const end = program.quit();
  await program.answer('Discard Changes');
  await end;
  const isIn = (content: Buffer) => content.includes('s3cret') || content.includes('s3cret', 0, 'utf16le');
  const findToken = () =>
    readdirSync(userData, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name))
      .filter((path) => isIn(readFileSync(path)));
  await expect.poll(findToken).toEqual([]); // the browser may still be putting its files away
  rmSync(userData, { recursive: true, maxRetries: 10, retryDelay: 100 });
});

test('without a server and without a stored configuration the program says so and ends', async () => {
  await using program = await startProgram({ env: { KELVO_BACKEND_URL: 'http://localhost:9' } });
  expect(await program.answer('OK')).toBe('Unable to contact Kelvo Variraz service. Please check your connection.');
});
