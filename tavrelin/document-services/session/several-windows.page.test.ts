import { afterEach, beforeEach, expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { environment } from '../../common/environment.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { generator } from '../../editor/testing/random-edits.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import type { ServicesManager } from './services-manager.ts';
import { readFiles } from './testing/open-document.ts';
import { SeveralWindows } from './testing/several-windows.ts';

/** `VITE_STEPS=10000 npm test -- --project page several-windows` runs longer. */
const STEPS = Number(import.meta.env.VITE_STEPS ?? 200);
const SEED = Number(import.meta.env.VITE_SEED ?? 1);

setupPage();
const { writeDataTimeout } = environment;
beforeEach(() => void Object.assign(environment, { writeDataTimeout: 8 }));
afterEach(() => void Object.assign(environment, { writeDataTimeout }));

async function contentOf(services: ServicesManager): Promise<Record<string, unknown>> {
  const files = new MemoryFilesystem();
  services.write(files, { excludeGraveyard: true });
  return readFiles(files);
}

test('three windows write one document in turn, and none loses what another wrote', async () => {
  const random = generator(SEED);
  const windows = await SeveralWindows.open(3, () => random(4));
  const words = new Set<string>();
  const log: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const next = random(3) ? windows.writer : random(3);
    await windows.goTo(
      next,
      () => void log.push(`${step}: window ${next} ${edit(windows.sessions[next]!.services, `w${step}`, random, words)}`),
    );
    if (random(4) === 0) await new Promise((later) => setTimeout(later, random(20)));
    if (random(10)) continue;
    await windows.settled();
    const [first, ...others] = await Promise.all(windows.sessions.map(({ services }) => contentOf(services)));
    for (const other of others) expect(other, log.slice(-15).join('\n')).toEqual(first);
    const written = JSON.stringify(first);
    expect(
      [...words].filter((word) => !written.includes(word)),
      log.slice(-15).join('\n'),
    ).toEqual([]);
  }
}, 3_600_000);

/** Answers what it did. The words are those that the document must have afterwards. */
function edit(services: ServicesManager, word: string, random: (below: number) => number, words: Set<string>): string {
  const { caseData, spec, claims, styles, comments } = services;
  const texts = [caseData.titleContainer, ...spec.domContainers!, ...claims.domContainers];
  const kind = random(20);
  if (kind < 12) {
    const text = texts[random(Math.min(texts.length, 4))]!;
    words.add(word);
    return insertWord(text, word, random);
  }
  if (kind < 14) {
    words.add(word);
    void claims.addClaim({ html: `<p>${word}</p>`, index: random(claims.claims.length + 1) });
    return `adds claim ${word}`;
  }
  if (kind === 14 && claims.claims.length > 3) {
    const claim = claims.claims[random(claims.claims.length)]!;
    for (const lost of claim.text.match(/w\d+/g) ?? []) words.delete(lost);
    claims.deleteClaim(claim);
    return `deletes claim ${claim.text}`;
  }
  if (kind === 15 && claims.claims.length > 1) {
    const [claim, after] = [claims.claims[random(claims.claims.length)]!, claims.claims[random(claims.claims.length)]!];
    if (claim !== after) claims.moveClaim(claim, after);
    return `moves claim ${claim.text}`;
  }
  if (kind === 16) {
    words.add(word);
    comments.createThread(word, {}).addComment(word, word);
    return `comments ${word}`;
  }
  if (kind === 17) {
    styles.margins.top = random(2000);
    return 'changes the margins';
  }
  if (kind === 18) {
    const claim = claims.claims[random(claims.claims.length)];
    void claim?.body.wake();
    return `wakes claim ${claim?.text}`;
  }
  caseData.docketNumber = word;
  return `docket number ${word}`;
}

function insertWord(text: RichText, word: string, random: (below: number) => number): string {
  text.change((writer, root) => {
    const blocks = [...root.getChildren()].filter((child) => child.is('element') && text.model.schema.checkChild(child, '$text'));
    const block = blocks[random(blocks.length)];
    if (block?.is('element')) writer.insertText(random(2) ? `${word} ` : ` ${word}`, block, random(2) ? 0 : 'end');
    else throw new Error('no place to write');
  });
  return `writes ${word}`;
}
