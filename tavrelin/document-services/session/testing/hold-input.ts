/** Keeps what is typed while a text wakes, as every window does, until the test ends. */
import { onTestFinished } from 'vitest';
import { HeldInput } from '../held-input.ts';

export function holdInput(): void {
  const heldInput = new HeldInput();
  onTestFinished(() => heldInput.stop());
}
