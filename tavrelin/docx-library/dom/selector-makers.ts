/**
 * Tagged templates that make a selector match in any namespace.
 * So `w` with "r" also finds the runs inside formulas, and with "t" every element of that local name.
 */
export type SelectorMaker = (template: TemplateStringsArray, ...values: unknown[]) => string;

/** Names may be written with the prefix or without. Without a prefix here, selectors stay as they are. */
export function makeNSTagSelector(prefix = ''): SelectorMaker {
  const ownPrefix = new RegExp(`\\b${prefix}\\\\{0,2}:`, 'g');
  return (template, ...values) => {
    const selector = String.raw({ raw: template }, ...values);
    if (!prefix) return selector;
    const quoted: string[] = [];
    return selector
      .replace(/(["']).+?\1/g, (text) => `\0${quoted.push(text) - 1}\0`)
      .replace(ownPrefix, '')
      .replace(/(^|[[(,\s])([a-z_])/gi, '$1*|$2')
      .replace(/\0(\d+)\0/g, (_, index) => quoted[index]!);
  };
}

export const w = makeNSTagSelector('w');
export const m = makeNSTagSelector('m');
export const mc = makeNSTagSelector('mc');
export const o = makeNSTagSelector('o');
export const pic = makeNSTagSelector('pic');
export const r = makeNSTagSelector('r');
export const a = makeNSTagSelector('a');
export const w15 = makeNSTagSelector('w15');
export const qv = makeNSTagSelector('qv');
