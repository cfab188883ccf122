/** What the save dialog calls a new document: its docket number, or else its title. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Systems take 255 characters with all that is added. */
const LONGEST = 100;

export async function suggestName(folder: string): Promise<string | undefined> {
  const read = (name: string) => readFile(join(folder, name), 'utf8');
  const { docketNumber } = await read('casedata.json')
    .then(JSON.parse)
    .catch(() => ({}));
  const title = (await read('title.html').catch(() => '')).replace(/<[^>]*>/g, '').replace(/&\w+;/g, ' ');
  const name = String(docketNumber || title)
    .replace(/[^\p{L}\p{M}\p{N}.,()_-]+/gu, ' ')
    .trim();
  return name.length > LONGEST ? name.slice(0, LONGEST).replace(/\s+\S*$/, '') : name || undefined;
}
