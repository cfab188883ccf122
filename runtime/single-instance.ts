/**
 * One running program per data folder: the first listens on a socket in it, and later starts hand their arguments over and end.
 * Take it before the browser is started, since a second browser on the same profile would end at once.
 */
import { createHash } from 'node:crypto';
import { mkdir, rename, rm, stat } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';

export interface Start {
  readonly args: readonly string[];
  /** Relative paths among the arguments are meant from here. */
  readonly workingFolder: string;
}
export interface Instance {
  /** Lets the next start be the first again. */
  release(): void;
}

/** Longer socket paths are refused by the system. */
const MAX_PATH = 100;

/** undefined when another instance runs; it has this start's arguments then. */
export async function takeInstance(folder: string, start: Start, onOtherStart: (start: Start) => void): Promise<Instance | undefined> {
  await mkdir(folder, { recursive: true });
  const path = socketPath(folder);
  for (let attempt = 0; attempt < 5; attempt++) {
    const server = await listen(path, onOtherStart);
    if (server) return { release: () => void server.close() };
    const seen = await inode(path);
    if (await handOver(path, start)) return undefined;
    await removeDead(path, seen);
  }
  throw new Error(`The socket ${path} can neither be opened nor reached.`);
}

const inode = (path: string) =>
  stat(path).then(
    ({ ino }) => ino,
    () => undefined,
  );

/** A killed instance leaves its socket behind. Another start may have put a living one in its place just now: that goes back. */
async function removeDead(path: string, seen: number | undefined): Promise<void> {
  const aside = `${path}.${process.pid}`;
  if (
    process.platform === 'win32' ||
    !(await rename(path, aside).then(
      () => true,
      () => false,
    ))
  )
    return;
  if ((await inode(aside)) === seen) await rm(aside, { force: true });
  else await rename(aside, path);
}

function socketPath(folder: string): string {
  const name = createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 24);
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const path = join(folder, 'instance.socket');
  return Buffer.byteLength(path) <= MAX_PATH ? path : join(tmpdir(), `${name}.socket`);
}

/** undefined when the path is taken. */
function listen(path: string, onOtherStart: (start: Start) => void): Promise<Server | undefined> {
  return new Promise((found, fail) => {
    const server = createServer({ allowHalfOpen: true }, (socket) => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('error', () => {});
      socket.on('data', (data) => (text += data));
      socket.on('end', () => {
        try {
          const { args, workingFolder } = JSON.parse(text) as Start;
          onOtherStart({ args: args.map(String), workingFolder: String(workingFolder) });
          socket.end('taken');
        } catch {
          socket.destroy();
        }
      });
    });
    server.on('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? found(undefined) : fail(error)));
    server.listen(path, () => found(server.unref()));
  });
}

function handOver(path: string, start: Start): Promise<boolean> {
  return new Promise((done) => {
    const socket = connect(path, () => socket.end(JSON.stringify(start)));
    let answer = '';
    socket.on('data', (data) => (answer += data));
    socket.on('error', () => done(false));
    socket.on('close', () => done(answer === 'taken'));
  });
}
