/** Edits one document at random in three windows, each of which takes over what the others write, and undoes and redoes in all of them. */
import { setErrorReporter, type ErrorReporter } from '../../common/report.ts';
import { changeToHtml } from '../fields/change-to-html.ts';
import { makeEditor } from './make-editor.ts';
import { ann, me } from './memory-collaboration.ts';
import { show } from './notation.ts';
import { edit, generator, type RandomEditing } from './random-edits.ts';
import { actAs } from './user.ts';

/** Undefined when no step failed and all windows always had the same text; else what did and the last steps before it. */
export async function editTogether({ html, seed, edits, options, commands }: RandomEditing): Promise<string | undefined> {
  const editors = [await makeEditor(html, options), await makeEditor(html, options), await makeEditor(html, options)];
  const faults: unknown[] = [];
  const captureException = (error: unknown) => void faults.push(error);
  setErrorReporter({
    withScope: (report: (scope: object) => void) => report({ setExtras() {} }),
    captureException,
  } as unknown as ErrorReporter);
  const log: string[] = [];
  const step = (index: number, act: () => void) => {
    log.push(`window ${index}: ${show(editors[index]!)}`);
    act();
    const text = editors[index]!.getData();
    for (const editor of editors) if (editor !== editors[index]) changeToHtml(editor, text);
    for (const editor of editors) if (editor.getData() !== text) faults.push(`${editor.getData()}\n is not ${text}`);
  };
  try {
    for (const editor of editors) editor.execute('trackChanges');
    for (let count = 1; count <= edits && !faults.length; count++) {
      const random = generator(seed * 1000 + count);
      const index = random(editors.length);
      const editor = editors[index]!;
      const name = ['undo', 'redo'][random(6)];
      actAs(editor, random(3) ? me : ann);
      step(index, () => (name && editor.commands.get(name)!.isEnabled ? editor.execute(name) : edit(editor, random, commands, log)));
    }
    for (const [index, editor] of editors.entries())
      while (!faults.length && editor.commands.get('undo')!.isEnabled) step(index, () => editor.execute('undo'));
  } catch (error) {
    faults.push(error);
  } finally {
    setErrorReporter(undefined);
  }
  return faults.length ? `seed ${seed}, ${log.length} steps: ${faults.map(String).join('\n')}\n${log.slice(-9).join('\n')}` : undefined;
}
