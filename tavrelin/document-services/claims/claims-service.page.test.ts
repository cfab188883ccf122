import { expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { type } from '../../editor/testing/user.ts';
import { select } from '../../editor/testing/notation.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { ServicesManager } from '../session/services-manager.ts';
import { deleteRevocably } from './deleted-claims.ts';
import { openClaims, tagsAreRight } from '../session/testing/open-claims.ts';

const valve = ['A valve.', 'The valve of {1}, open.', 'The valve of {1,2}, closed.'];
const method = ['A method comprising:|receiving a signal; and|storing it.', 'The method of {1}, further comprising sending it.'];

test('references follow their claims, and mend when deleted claims come back', async () => {
  const { claims, show } = await openClaims(valve);
  const before = ['1 < : A valve.', '2 < 1: The valve of claim 1, open.', '3 < 1,2: The valve of claim 1 or 2, closed.'];
  expect(show()).toEqual(before);
  claims.moveClaim(claims.claims[1]!, claims.claims[2]!);
  await tagsAreRight();
  expect(show()).toEqual(['1 < : A valve.', '2 < 1,3: The valve of claim 1 or 3, closed.', '3 < 1: The valve of claim 1, open.']);
  claims.moveClaim(claims.claims[1]!, claims.claims[2]!);

  const undoLast = deleteRevocably(claims, [claims.claims[1]!]);
  await tagsAreRight();
  expect(show()).toEqual(['1 < : A valve.', '2 < 1: The valve of claim 1, closed.']);
  const undo = deleteRevocably(claims, [claims.claims[0]!]);
  await tagsAreRight();
  expect(show()).toEqual(['1 < !: The valve of BROKEN CLAIM REFERENCE, closed.']);
  await undo();
  await undoLast();
  await tagsAreRight();
  expect(show()).toEqual(before);
});

test.each([undefined, 'original'] as const)('a reference keeps the present number when typing is undone; status %s', async (status) => {
  const { claims } = await openClaims(['A valve.', 'The valve of {1}'], status);
  const editor = await claims.claims[1]!.body.wake();
  select(editor, '1^');
  type(editor, ', open');
  await claims.addClaim({ index: 0, html: '<p>A seal.</p>' });
  await tagsAreRight();
  const text = () => claims.claims[2]!.text;
  editor.execute('undo');
  expect(text()).toBe('The valve of claim 2');
  editor.execute('redo');
  expect(text()).toBe('The valve of claim 2, open');
});

test('copies and generated claims depend on each other as their sources do', async () => {
  const { claims, show } = await openClaims(method);
  await claims.duplicateClaims(claims.claims);
  await tagsAreRight();
  expect(show().at(-1)).toBe('4 < 3: The method of claim 3, further comprising sending it.');
  claims.deleteClaims(claims.claims.slice(2));

  await claims.transformClaimFamily(claims.claims, 'family-apparatus');
  await claims.transformToDependentClaim(claims.claims[0]!, 'crm-short');
  await tagsAreRight();
  const [, , apparatus, dependent, medium] = show();
  expect([apparatus, dependent, medium]).toEqual([
    '3 < : A computing apparatus comprising:|a processor; and|a memory storing instructions that, when executed by the processor, ' +
      'cause the computing apparatus to:|receive a signal; and|store it.',
    '4 < 3: The computing apparatus of claim 3, wherein the instructions further cause the computing apparatus to send it.',
    '5 < 1: A non-transitory computer-readable storage medium storing instructions that, when executed by a computer, ' +
      'cause the computer to perform the method of claim 1.',
  ]);
  expect(claims.claims[2]!.html).toContain('<p class="claim-level-2">receive');
  expect(await claims.transformClaimFamily(claims.claims, 'family-crm')).toBeNull();
});

test('generated claims follow the template of the user', async () => {
  const { claims, show } = await openClaims(['A method, comprising: receiving a signal; and storing it.', method[1]!]);
  const apparatus = claims.transformationTemplateApparatus;
  const preambles = { independent: 'A device comprising:', dependent: 'The device according to [claim #]' };
  claims.customTransformationTemplateApparatus = {
    ...apparatus,
    presentParticiplePreamble: preambles,
    verbTense: 'gerund',
    elementPreface: 'means for',
    furtherComprising: 'further comprising',
  };
  await claims.transformClaimFamily(claims.claims, 'family-apparatus');
  await tagsAreRight();
  expect(show().slice(2)).toEqual([
    '3 < : A device comprising: means for receiving a signal; and means for storing it.',
    '4 < 3: The device according to claim 3, further comprising means for sending it.',
  ]);
});

test('a claim that comes back before the next write is stored with its last words', async () => {
  const { services, claims } = await openClaims(valve);
  const files = new MemoryFilesystem();
  services.write(files, { incremental: true });
  const [first] = claims.claims;
  first!.html = '<p>A pump.</p>';
  await deleteRevocably(claims, [first!])();
  services.write(files, { incremental: true });
  expect(await files.getFile(first!.contentFilePath)!.getText()).toBe('<p>A pump.</p>');
});

test('claims are written when they change, and keep their editors when another window writes', async () => {
  const { services, claims } = await openClaims(valve);
  const files = new MemoryFilesystem();
  services.write(files, { incremental: true });
  const other = await ServicesManager.initialize();
  await other.load(files);
  const [first, second, third] = other.claims.claims;
  const editor = await second!.body.wake();
  select(editor, 'valve^');
  type(editor, 's');
  other.claims.moveClaim(third!, null);
  await tagsAreRight();
  other.write(files, { incremental: true });

  const [, mine] = claims.claims;
  const dirty = vi.fn();
  services.on('dirty', dirty);
  await services.reload(files);
  expect(claims.claims.map(({ id, html }) => [id, html])).toEqual(other.claims.claims.map(({ id, html }) => [id, html]));
  expect([mine!.text, claims.claims[2] === mine, dirty.mock.calls.length]).toEqual(['The valves of claim 2, open.', true, 0]);
  expect(first!.number).toBe(2);

  await services.merge(files);
  await tagsAreRight();
  expect(claims.claims.at(-1)!.text).toBe('The valves of claim 5, open.');
  await other.destroy();
});

test('an amended claim tracks its changes, and no claim can refer to a canceled one', async () => {
  const { claims, show } = await openClaims(valve, 'original');
  const [first, second] = claims.claims;
  claims.moveClaim(first!, second);
  await tagsAreRight();
  expect([second!.amendingState.status, first!.amendingState.status]).toEqual(['currently_amended', 'original']);
  const editor = await first!.body.wake();
  expect([editor.commands.get('trackChanges')!.value, editor.execute('getClaimUIData', 'claim-number')]).toEqual([true, '2']);
  first!.amendingState.cancel();
  await tagsAreRight();
  expect(show()[0]).toContain('!');
  expect(claims.statusSummary).toBe('Claim 2 is canceled. Claim 1 is currently amended. Claims 1 and 3 are pending.');
});

test.each([
  ['any one of claims 1 to 3', 'any one of claims 1 to 3', 'any one of claims 2 to 4'],
  ['claims 1, 2 and 3', 'claims 1, 2 and 3', 'claims 2, 3 and 4'],
  ['{1} or 3', 'claim 1 or 3', 'claim 2 or 4'],
  ['claim 2', 'claim 2', 'claim 3'],
  ['claims 1 or 9', 'claims 1 or 9', 'claims 1 or 9'],
])('the typed reference "%s" follows its claims', async (typed, before, after) => {
  const { claims, show } = await openClaims(['a', 'b', 'c', `The valve of ${typed}, open.`]);
  const [, , , last] = claims.claims;
  last!.html = last!.html.replace('open', 'wide');
  expect(show()[3]).toContain(`The valve of ${before}, wide.`);
  await claims.addClaim({ index: 0 });
  await tagsAreRight();
  expect(show()[4]).toContain(`The valve of ${after}, wide.`);
});

test.each([
  ['one of the preceding claims', ['4 < 1,2,3', '2 < 1', '2 < 1', '3 < 1,2']],
  ['the previous claim', ['4 < 3', '2 < 1', '2 < 1', '3 < 2']],
])('"%s" means those that stand before', async (words, places) => {
  const { claims, show } = await openClaims(['a', 'b', `The valve of ${words}.`]);
  const last = claims.claims[2]!;
  last.html = last.html.replace('.', ', open.');
  const steps = [
    () => claims.addClaim({ index: 1 }),
    () => claims.deleteClaims(claims.claims.slice(0, 2)),
    () => claims.addClaim(),
    () => claims.moveClaim(last, claims.claims[2]),
  ];
  const seen: (string | undefined)[] = [];
  for (const step of steps) {
    await step();
    await tagsAreRight();
    seen.push(show()[last.number - 1]);
  }
  expect(seen).toEqual(places.map((place) => `${place}: The valve of ${words}, open.`));
});

test('a copy of an amended claim is new, and reads as its source will', async () => {
  const { claims, show } = await openClaims(['A valve with a lid.'], 'original');
  const editor = await claims.claims[0]!.body.wake();
  select(editor, '^ with a lid^');
  type(editor, ' and');
  const [copy] = await claims.duplicateClaims(claims.claims);
  expect([show()[1], copy!.amendingState.status, copy!.domContainer.markers.length]).toEqual(['2 < : A valve and.', 'new', 0]);
});

test.each(['claim 2,', 'claim 2'])('a claim depends on the "%s" that took the place of a struck reference', async (typed) => {
  const { claims, show } = await openClaims(['A valve.', 'A pump.', 'The pump of {1}.'], 'original');
  const editor = await claims.claims[2]!.body.wake();
  select(editor, '^claim 1^');
  type(editor, typed);
  claims.tagTypedReferences(); // the caret leaves
  await tagsAreRight();
  expect([show()[2], claims.claims[2]!.amendingState.status]).toEqual([`3 < 2: The pump of ${typed}.`, 'currently_amended']);
});

test('places off the list are reported, and the claim comes last', async () => {
  const captureException = vi.fn();
  setErrorReporter({ captureException, withScope: (run: (scope: object) => void) => run({ setExtras() {} }) } as never);
  const { claims } = await openClaims(['a', 'b']);
  const added = [await claims.addClaim({ index: -1 }), await claims.addClaim({ index: 9 }), await claims.addClaim({ index: 0 })];
  const [gone] = claims.claims;
  claims.deleteClaims([gone!, gone!]);
  claims.deleteClaim(gone!);
  expect(added.map(({ number }) => number)).toEqual([3, 4, 1]);
  expect(captureException.mock.calls.map(([{ message }]) => message)).toEqual([
    "index can't be negative",
    "index can't be off the end of the list",
    'claim not found',
  ]);
  setErrorReporter(undefined);
});
