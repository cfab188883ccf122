/** Runs a helper program to its end. */
import { spawn } from 'node:child_process';

/** Answers what it printed; fails with its error output when it cannot start or ends with another code than 0. */
export type RunProgram = (program: string, args: readonly string[]) => Promise<string>;

/** The program lives on when ours ends, as an installer must. */
export const runProgram: RunProgram = async (program, args) => {
  const child = spawn(program, args, { detached: true, windowsHide: true, stdio: ['ignore', 'pipe', 'pipe'] });
  const output: Buffer[] = [];
  const errors: Buffer[] = [];
  child.stdout.on('data', (data: Buffer) => output.push(data));
  child.stderr.on('data', (data: Buffer) => errors.push(data));
  const code = await new Promise<number | null>((ended, failed) => child.on('error', failed).on('close', ended));
  const text = Buffer.concat(output).toString();
  if (code !== 0) throw new Error(`Failed to run ${program}: (${code}) ${Buffer.concat(errors).toString() || text}`);
  return text;
};
