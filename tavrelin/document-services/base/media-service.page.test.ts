/*
 * Runs MediaService against an in-memory filesystem and checks which folder each file ends up in.
 * The tests steer it through `inUse`, the hashes that the document is said to show, and change
 * that list between writes to move a file between media and graveyard. Errors go to a mock, so
 * that the number of reports can be checked as well.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { MediaService } from './media-service.ts';

let inUse: string[];
let media: MediaService;
let filesystem: MemoryFilesystem;
const captureException = vi.fn();

beforeEach(() => {
  inUse = [];
  // The closure reads the variable at each call, so a test can simply assign a new list.
  media = new MediaService(() => inUse);
  filesystem = new MemoryFilesystem();
  captureException.mockReset();
  setErrorReporter({ withScope: (run: (scope: object) => void) => run({ setExtras() {} }), captureException, addBreadcrumb() {} } as never);
  // Vitest runs the returned function after each test; destroying the service releases the object
  // URLs it made.
  return () => {
    media.destroy();
    setErrorReporter(undefined);
  };
});

const picture = (text: string) => new File([text], `${text}.png`, { type: 'image/png' });
/**
 * Index and original share a directory, so a stored picture gives one entry. The 64 characters of
 * a real hash become HASH.
 */
const folders = (tree = filesystem) => new Set(tree.getFiles().map(({ directory }) => directory.replace(/\w{64}/, 'HASH')));
const load = async (service: MediaService) => service.loadFromFilesystem(await service.prepareLoadFromFilesystem(filesystem));

test('a picture is stored once, is the same after loading, and waits in the graveyard while no text shows it', async () => {
  const hash = await media.createMediaFile(picture('a'));
  // Same bytes under another name and without a type: the first name stays, as "a.png" below
  // shows.
  expect(await media.createMediaFile(new File(['a'], 'again'))).toBe(hash);
  inUse = [hash];
  media.writeToFilesystem(filesystem);
  expect(folders()).toEqual(new Set(['media/HASH']));
  const stored = await filesystem.toJson();

  const other = new MediaService(() => inUse);
  await load(other);
  const { url, dataUrl, file } = other.getMediaFile(hash)!;
  expect([dataUrl, file.name, await (await fetch(url)).text()]).toEqual(['data:image/png;base64,YQ==', 'a.png', 'a']);
  const copy = new MemoryFilesystem();
  other.writeToFilesystem(copy);
  expect(await copy.toJson()).toEqual(stored);
  other.destroy();
  // The address was an object URL, which `destroy` revokes.
  await expect(fetch(url)).rejects.toThrow();

  inUse = [];
  // The file leaves the media folder and is not put into the graveyard either, so the copy ends up
  // empty.
  media.writeToFilesystem(copy, { excludeGraveyard: true });
  expect(folders(copy)).toEqual(new Set());
  media.writeToFilesystem(filesystem);
  expect(folders()).toEqual(new Set(['graveyard/media/HASH']));
  inUse = [hash];
  media.writeToFilesystem(filesystem);
  expect(await filesystem.toJson()).toEqual(stored);
});

test('media that another window still uses stay in the document, and are reported once', async () => {
  const hash = await media.createMediaFile(picture('a'));
  inUse = [hash];
  media.writeToFilesystem(filesystem);
  inUse = [];
  // The first round reports the hash and remembers it; the second finds the same list and stays
  // silent.
  for (let reload = 0; reload < 2; reload++) media.onReload(filesystem, () => ({}));
  expect(captureException.mock.calls).toEqual([[new Error('Hashes unused in service but not in graveyard')]]);
  // `inUse` is still empty here: the remembered hash alone keeps the file out of the graveyard.
  media.writeToFilesystem(filesystem);
  expect(folders()).toEqual(new Set(['media/HASH']));
});

test('a reload brings what is new and drops nothing; damaged entries stop nothing', async () => {
  const hash = await media.createMediaFile(picture('a'));
  // Entry b has a cut-off index but readable bytes, so it is kept; c has no original and is left
  // out; d is complete.
  filesystem.createFile('media/b/index.json').setText('{"conte');
  filesystem.createFile('media/b/original').setText('b');
  filesystem.createFile('media/c/index.json').setJson({ contentType: 'image/png', filename: 'c' });
  filesystem.createFile('media/d/index.json').setJson({ contentType: 'text/html', filename: 'd' });
  filesystem.createFile('media/d/original').setText('<script>');
  media.reloadFromFilesystem(await media.prepareReloadFromFilesystem(filesystem));
  expect(media.mediaFiles.map((file) => file.hash)).toEqual([hash, 'b', 'd']);
  expect(captureException).toHaveBeenCalledTimes(2);
  // HTML is served as plain text, so that opening the address cannot run its script.
  expect((await fetch(media.getMediaUrl('d')!)).headers.get('Content-Type')).toBe('text/plain');
});
