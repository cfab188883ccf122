/** Path functions for pages, with the meaning of Node's. Sent as text, so nothing from outside the function. */
import type { LentPaths } from '../ipc/lent-system.ts';

/**
 * Neither set carries `posix` or `win32` itself; both are added once, at the end.
 */
type Paths = Omit<LentPaths, 'posix' | 'win32'>;

export function pagePaths(platform: string, workingFolder: string): LentPaths {
  const make = (isWindows: boolean): Paths => {
    const separator = isWindows ? '\\' : '/';
    const isSeparator = (sign: string | undefined) => sign === '/' || (isWindows && sign === '\\');
    /** Length of "/", "C:", "C:\" or "\\server\share\". */
    const rootLength = (path: string) => {
      if (!isWindows) return path.startsWith('/') ? 1 : 0;
      // The share form is tried first, or the last alternative would take just one sign of
      // "\\server\share". "C:a" gives 2: it has a root and yet is not absolute.
      return /^(?:[\\/]{2}[^\\/]+[\\/]+[^\\/]+[\\/]?|[a-z]:[\\/]?|[\\/])/i.exec(path)?.[0].length ?? 0;
    };
    const split = (path: string) => path.split(isWindows ? /[\\/]+/ : /\/+/).filter(Boolean);
    const isAbsolute = (path: string) => (isWindows ? /^([\\/]|[a-z]:[\\/])/i.test(path) : path.startsWith('/'));

    const normalize = (path: string) => {
      if (!path) return '.';
      const length = rootLength(path);
      let root = isWindows ? path.slice(0, length).replace(/\//g, '\\') : path.slice(0, length);
      // A share may come without its last separator; without this the first part would run into
      // the share's name.
      if (/^\\\\/.test(root) && !root.endsWith('\\')) root += '\\';
      const parts: string[] = [];
      for (const part of split(path.slice(length))) {
        if (part === '.') continue;
        // ".." takes back the part before it. With nothing to take back, it stays in a relative
        // path and is dropped behind an absolute root: "a/../../b" becomes "../b", "/../a" becomes
        // "/a".
        if (part !== '..') parts.push(part);
        else if (parts.length && parts.at(-1) !== '..') parts.pop();
        else if (!isAbsolute(root)) parts.push(part);
      }
      const end = parts.length && isSeparator(path.at(-1)) ? separator : '';
      // The sum is made before "||" applies, so the dot stands in for an empty result: "a/.."
      // gives "." and "a/../" gives "./".
      return root + parts.join(separator) + end || (isSeparator(path.at(-1)) ? `.${separator}` : '.');
    };
    const join = (...parts: string[]) => normalize(parts.filter(Boolean).join(separator));
    const resolve = (...parts: string[]) => {
      let path = '';
      // Goes from the right, so the last absolute part wins: for "/a", "/c", "d" the path grows
      // from "d" to "/c/d", and "/a" is not looked at.
      for (const part of parts.toReversed()) {
        if (!part) continue;
        path = path ? part + separator + path : part;
        if (isAbsolute(path)) break;
      }
      // Without any part this is the working folder and a separator, which the next line takes off
      // again.
      const full = normalize(isAbsolute(path) ? path : workingFolder + separator + path);
      return full.length > rootLength(full) && isSeparator(full.at(-1)) ? full.slice(0, -1) : full;
    };
    const parse = (path: string) => {
      const length = rootLength(path);
      const root = path.slice(0, length);
      let end = path.length;
      while (end > length && isSeparator(path[end - 1])) end--;
      let start = end;
      while (start > length && !isSeparator(path[start - 1])) start--;
      const base = path.slice(start, end);
      const dot = base.lastIndexOf('.');
      // A dot at the start makes no extension, so ".profile" has none. ".." needs its own test, as
      // its last dot is at 1.
      const ext = dot > 0 && base !== '..' ? base.slice(dot) : '';
      // `start - 1` leaves out the separator before the name, but the root stays whole: "/a" has
      // start 1 and dir "/".
      return { root, dir: path.slice(0, Math.max(length, start - 1)), base, ext, name: ext ? base.slice(0, -ext.length) : base };
    };
    const relative = (from: string, to: string) => {
      const [source, target] = [resolve(from), resolve(to)];
      const fold = (text: string) => (isWindows ? text.toLowerCase() : text);
      // No way up leads from one drive or share to another, so the answer is the whole target.
      if (fold(source.slice(0, rootLength(source))) !== fold(target.slice(0, rootLength(target)))) return target;
      const [up, down] = [split(source.slice(rootLength(source))), split(target.slice(rootLength(target)))];
      let same = 0;
      // From "/a/b/c" to "/a/d" one part is the same, two go up and one goes down: "../../d".
      while (same < up.length && same < down.length && fold(up[same]!) === fold(down[same]!)) same++;
      return [...up.slice(same).map(() => '..'), ...down.slice(same)].join(separator);
    };
    return {
      basename: (path, extension) => {
        const { base } = parse(path);
        return extension && base !== extension && base.endsWith(extension) ? base.slice(0, -extension.length) : base;
      },
      dirname: (path) => parse(path).dir || '.',
      extname: (path) => parse(path).ext,
      isAbsolute,
      join,
      parse,
      relative,
      resolve,
    };
  };
  const posix = make(false);
  const win32 = make(true);
  return { ...(platform === 'win32' ? win32 : posix), posix, win32 };
}
