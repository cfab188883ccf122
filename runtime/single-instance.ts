/**
 * One running program per data folder: the first listens on a socket in it, and later starts hand their arguments over and end.
 * Take it before the browser is started, since a second browser on the same profile would end at once.
 */
import { createHash } from 'node:crypto';
import { lstat, mkdir, rm, rmdir, stat } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

export interface Start {
  readonly args: readonly string[];
  /** Relative paths among the arguments are meant from here. */
  readonly workingFolder: string;
}
export interface Instance {
  /** Lets the next start be the first again. */
  release(): void;
}

/** For another start that is just beginning or ending. */
const PATIENCE_MS = 3000;
/** Longer socket paths are refused by the system. */
const MAX_PATH = 100;

/** undefined when another instance runs; it has this start's arguments then. */
export async function takeInstance(folder: string, start: Start, onOtherStart: (start: Start) => void): Promise<Instance | undefined> {
  await mkdir(folder, { recursive: true });
  const path = await socketPath(folder);
  const end = Date.now() + PATIENCE_MS;
  do {
    let server = await listen(path, onOtherStart);
    if (!server) {
      const answer = await handOver(path, start);
      if (answer === 'taken') return undefined;
      const replaced = answer === 'dead' ? await replaceDead(path, start, onOtherStart) : undefined;
      if (replaced === 'taken') return undefined;
      server = replaced;
    }
    if (server) return { release: () => void server.close() };
    await pause(20);
  } while (Date.now() < end);
  throw new Error(`The socket ${path} can neither be opened nor reached.`);
}

/**
 * A killed instance leaves its socket behind. Of several starts only the one with the lock may remove it,
 * or it could remove the living socket of another.
 */
async function replaceDead(path: string, start: Start, onOtherStart: (start: Start) => void): Promise<Server | 'taken' | undefined> {
  const lock = `${path}.lock`;
  try {
    await mkdir(lock);
  } catch {
    const { mtimeMs } = await stat(lock).catch(() => ({ mtimeMs: Date.now() }));
    if (Date.now() - mtimeMs > PATIENCE_MS) await rmdir(lock).catch(() => {}); // its owner was killed too
    return undefined;
  }
  try {
    const answer = await handOver(path, start);
    if (answer !== 'dead') return answer === 'taken' ? answer : undefined;
    await rm(path, { force: true });
    return await listen(path, onOtherStart);
  } finally {
    await rmdir(lock);
  }
}

async function socketPath(folder: string): Promise<string> {
  const name = createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 24);
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const path = join(folder, 'instance.socket');
  if (Buffer.byteLength(path) <= MAX_PATH) return path;
  // everybody may write there: another user's socket would get the addresses that this one opens
  const own = join(tmpdir(), name);
  await mkdir(own, { mode: 0o700 }).catch(() => {}); // it is there from an earlier start
  const { uid, mode } = await lstat(own);
  if (uid !== process.getuid!() || (mode & 0o777) !== 0o700) throw new Error(`${own} does not belong to this user alone.`);
  return join(own, 'instance.socket');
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

function handOver(path: string, start: Start): Promise<'taken' | 'dead' | 'unclear'> {
  return new Promise((done) => {
    const socket = connect(path, () => socket.end(JSON.stringify(start)));
    let answer = '';
    socket.on('data', (data) => (answer += data));
    socket.on('error', (error: NodeJS.ErrnoException) => done(error.code === 'ECONNREFUSED' ? 'dead' : 'unclear'));
    socket.on('close', () => done(answer === 'taken' ? 'taken' : 'unclear'));
  });
}
