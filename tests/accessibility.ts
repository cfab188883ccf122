/** What an automated check finds out of reach for assistive technology: each finding with its first place. */
import { settled } from '@ember/test-helpers';
import axe from 'axe-core';

export async function accessibilityFindings(): Promise<string[]> {
  await settled();
  // what is still fading in has too little contrast
  await Promise.allSettled(document.getAnimations().map((animation) => animation instanceof CSSTransition && animation.finished));
  const { violations } = await axe.run(document.body, { rules: { region: { enabled: false } } });
  return violations.map(({ id, help, nodes }) => `${id}: ${help}: ${nodes[0]!.html}`);
}
