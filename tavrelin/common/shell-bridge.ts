/** The page's way to the shell: its own copy of the object `ShellBridge`, whose groups may be changed. */
import type { ShellBridge } from '../../shell/ipc/shell-bridge.ts';

export { deserializeError } from './deserialize-error.ts';

declare global {
  /** Put there by the shell before the page's scripts run. */
  var ShellBridge: ShellBridge | undefined;
}

type Changeable<Group> = { -readonly [Key in keyof Group]: Group[Key] };

function copyOf(given: ShellBridge): Changeable<ShellBridge> {
  const { desktop, system, process, tmp, log } = given;
  return {
    ...given,
    addIpcEventListener: (channel, listener) => {
      const remove = given.addIpcEventListener(channel, listener);
      return () => remove();
    },
    desktop: { ...desktop, shell: { ...desktop?.shell }, messages: { ...desktop?.messages } },
    system: {
      ...system,
      files: { ...system?.files, promises: { ...system?.files.promises } },
      os: { ...system?.os },
      path: { ...system?.path },
      url: { ...system?.url },
      compression: { ...system?.compression },
    },
    process: { ...process, env: { ...process?.env } },
    tmp: { ...tmp },
    log: { ...log },
  };
}

// without a shell (tests of pure logic) the copy is empty and its functions are missing
const shellBridge = copyOf(globalThis.ShellBridge ?? ({} as ShellBridge));
export default shellBridge;
