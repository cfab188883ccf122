/** Edits one document at random in three windows, each of which takes over what the others write, and undoes and redoes in all of them. */
import { setErrorReporter, type ErrorReporter } from '../../common/report.ts';
import { changeToHtml } from '../fields/change-to-html.ts';
import { makeEditor } from './make-editor.ts';
import { ann, me } from './memory-collaboration.ts';
import { show } from './notation.ts';
import { edit, generator, type RandomEditing } from './random-edits.ts';
import { actAs } from './user.ts';

/**
 * Undefined when no step failed, all windows always had the same text and discarding all changes always gave back the old one; else
 * what did not and the last steps before it.
 */
export async function editTogether({ html, seed, edits, without, options, commands }: RandomEditing): Promise<string | undefined> {
  const editors = [await makeEditor(html, options), await makeEditor(html, options), await makeEditor(html, options)];
  const copy = await makeEditor(html, options);
  const original = show(copy);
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
    copy.setData(text);
    copy.execute('discardAllSuggestions');
    if (show(copy) !== original) faults.push(`discarding all of ${show(editors[index]!)} gives ${show(copy)}`);
  };
  const run = (index: number, name: string) =>
    step(index, () => {
      log.push(`  ${name}`);
      editors[index]!.execute(name);
    });
  try {
    for (const editor of editors) editor.execute('trackChanges');
    for (let count = 1; count <= edits && !faults.length; count++) {
      if (without?.has(count)) continue;
      const random = generator(seed * 1000 + count);
      const index = random(editors.length);
      const editor = editors[index]!;
      const name = ['undo', 'redo'][random(6)];
      actAs(editor, random(3) ? me : ann);
      if (name && editor.commands.get(name)!.isEnabled) run(index, name);
      else step(index, () => edit(editor, random, commands, log));
    }
    for (const [index, editor] of editors.entries()) while (!faults.length && editor.commands.get('undo')!.isEnabled) run(index, 'undo');
  } catch (error) {
    faults.push(error);
  } finally {
    setErrorReporter(undefined);
  }
  return faults.length ? `seed ${seed}, ${log.length} steps: ${faults.map(String).join('\n')}\n${log.slice(-9).join('\n')}` : undefined;
}
