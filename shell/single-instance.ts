/** One running program per data folder; later starts hand their arguments to it. */
import { takeInstance } from '../runtime/single-instance.ts';
import type { SingleInstance } from './open-file-manager.ts';

/** `argv` begins with the program itself. */
export function singleInstance(userData: string, [program = '', ...args]: readonly string[]): SingleInstance {
  let tell: Parameters<SingleInstance['onSecondInstance']>[0] = () => {};
  return {
    async acquire() {
      const start = { args, workingFolder: process.cwd() };
      const taken = await takeInstance(userData, start, (other) => tell([program, ...other.args], other.workingFolder));
      return taken !== undefined;
    },
    onSecondInstance: (listener) => void (tell = listener),
  };
}
