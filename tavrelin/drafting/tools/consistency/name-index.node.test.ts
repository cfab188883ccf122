import { expect, test } from 'vitest';
import { isWritten, NameIndex } from './name-index.ts';

const index = new NameIndex(['flow path', 'flow paths', 'path', 'O-ring', 'valve body (12)', 'valve body 12'].map((text) => ({ text })));
/** "[found=meant]"; "=" alone where both read alike. */
const mark = (text: string): string =>
  index
    .find(text)
    .reduceRight(
      (marked, { start, end, form }) =>
        `${marked.slice(0, start)}[${marked.slice(start, end)}=${isWritten(form, text.slice(start, end)) ? '' : form.text}]${marked.slice(end)}`,
      text,
    );

test.each([
  ['The Flow  path is a path.', 'The [Flow  path=] is a [path=].'],
  ['a flowpath, flow-paths', 'a [flowpath=flow path], [flow-paths=flow paths]'],
  ['a folw path, a flow paht', 'a [folw path=flow path], a [flow paht=flow path]'],
  ['the flow. Path', 'the flow. [Path=]'],
  ['an oring, an O ring', 'an [oring=O-ring], an [O ring=O-ring]'],
  ['valve body (12), valve body 12, valve bodies 12', '[valve body (12)=], [valve body 12=], valve bodies 12'],
  ['pathway of a bath', 'pathway of a bath'],
])('%s', (text, marked) => expect(mark(text)).toBe(marked));
