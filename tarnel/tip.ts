/** `{{tip "Delete" keys="Del"}}`: a tooltip for the element. Icon buttons bring their own. */
import { modifier } from 'ember-modifier';
import { setTip, type Tip } from './tips.ts';

interface Signature {
  Element: Element;
  Args: { Positional: [text: string | undefined]; Named: Omit<Tip, 'text'> };
}

export const tip = modifier<Signature>((element, [text], options) => {
  setTip(element, { text, ...options });
  return () => setTip(element, undefined);
});
