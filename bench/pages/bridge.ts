/** Pages look for the shell when they load. This one answers nothing. */
import { fakeBridge } from '../../tests/fake-bridge.ts';

Object.assign(globalThis, { ShellBridge: fakeBridge });
