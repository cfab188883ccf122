/** The editor's part of `editor.ts`, which runs in a page. */
import { tracked } from '@glimmer/tracking';
import { ModelDocumentFragment, ModelText, type Editor } from 'ckeditor5';
import { createEditor } from '../../tavrelin/editor/create-editor.ts';
import { pluginsOf } from '../../tavrelin/editor/editor-plugin-list.ts';
import { sectionFeatureConfigs, tagProcessingFeatureConfigs } from '../../tavrelin/editor/feature-sets.ts';
import { RichTextContainer } from '../../tavrelin/editor/fields/rich-text-container.ts';
import { RichTextEditor } from '../../tavrelin/editor/rich-text-editor.ts';
import { SourceElementEditor } from '../../tavrelin/editor/source-element-editor.ts';
import { TaggableSet, type Taggable } from '../../tavrelin/editor/taggable.ts';
import { memoryCollaboration } from '../../tavrelin/editor/testing/memory-collaboration.ts';
import { memoryMedia } from '../../tavrelin/editor/testing/memory-media.ts';
import { showField } from './editor-screen.gts';

/**
 * The bare, marked, section and field editors all start from this one feature set, so their
 * timings differ by what is built around it.
 */
const section = sectionFeatureConfigs.description;

/**
 * The names run from "bracket 1" to "bracket 300", so some begin with another one whole: "bracket
 * 1" also starts "bracket 10".
 */
const names = Array.from({ length: 300 }, (_, index) => `bracket ${index + 1}`);
/** As a document's parts, it tells when its name changes. */
class Part implements Taggable {
  /**
   * Tracked, so whatever has read it through Glimmer's tracking is told when the name changes;
   * `tagValue` keeps the first name as the lasting identity.
   */
  @tracked matchingText: string;
  readonly tagType = 'drawingObject';
  readonly tagValue: string;
  readonly name = 'default';

  constructor(name: string) {
    this.tagValue = this.matchingText = name;
  }
  /**
   * Builds new nodes on each call, because a model node has only one parent and so cannot stand in
   * two tags at once.
   */
  getContent = () => new ModelDocumentFragment(new ModelText(this.matchingText));
  /**
   * Joins the text of all nodes first, since attributes can split one name over several of them.
   * The whole text has to be equal, so "bracket 1" does not match inside "bracket 10".
   */
  matches: Taggable['matches'] = ({ nodes }) => nodes.map(({ data }) => data).join('') === this.matchingText;
}
const taggables: readonly Taggable[] = names.map((name) => new Part(name));

const text = 'The housing holds the wheel so that it turns freely while the lid is closed. '.repeat(7);
/**
 * Each paragraph names two parts, which makes 320 mentions of 300 names. The remainder starts over
 * at paragraph index 150, so "bracket 1" to "bracket 20" occur twice.
 */
const patent = Array.from(
  { length: 160 },
  (_, index) => `<p>${text}See ${names[(index * 2) % 300]} and ${names[(index * 2 + 1) % 300]}.</p>`,
).join('');

/** Paragraphs with tracked changes, most of them deletions and every third an insertion. */
function changed(paragraphs: number, changes: number): string {
  // The trailing space of `text` yields an empty last entry: 105 words and one empty string, 106
  // in all.
  const words = text.split(' ');
  return Array.from({ length: paragraphs }, (_, index) => {
    // The difference of two rounded running totals spreads the changes evenly and adds up to
    // exactly `changes`. With 500 over 160 paragraphs, index 0 gets 3 - 0 = 3 and index 7 gets 25
    // - 21 = 4.
    const own = Math.floor(((index + 1) * changes) / paragraphs) - Math.floor((index * changes) / paragraphs);
    const marked = words.map((word, at) => {
      // Only every ninth word can be marked, and only the first `own` of those: a share of 3 marks
      // words 0, 9 and 18. There is room for 12 marks in a paragraph, and a share of 0 leaves the
      // text plain.
      if (at % 9 || at / 9 >= own) return word;
      // Multiples of 27 become insertions, so words 0, 9 and 18 are an insertion and two
      // deletions. Paragraph and word index in the name keep it unique, which markers need.
      const name = `${at % 27 ? 'deletion' : 'insertion'}:${index}-${at}:ann`;
      return `<suggestion-start name="${name}"></suggestion-start>${word}<suggestion-end name="${name}"></suggestion-end>`;
    });
    return `<p>${marked.join(' ')}</p>`;
  }).join('');
}

/** The engine alone, with those of its own plugins that a section has. */
function createBare(element: HTMLElement, initialData: string): Promise<Editor> {
  // Both lists are joined before the filter, so plugins that do not carry CKEditor's
  // `isOfficialPlugin` flag drop out of either one.
  const plugins = [...RichTextEditor.builtinPlugins, ...pluginsOf(section)].filter(({ isOfficialPlugin }) => isOfficialPlugin);
  return SourceElementEditor.create(element, { plugins, initialData });
}

/** The same with markers that are drawn like tracked changes, of which one grows over what is typed. */
async function createMarked(element: HTMLElement, initialData: string): Promise<Editor> {
  // CKEditor takes a plain function as a plugin and calls it with the editor. It has to be among
  // the plugins at creation, because the converters must exist before `initialData` is read.
  function Marks({ conversion }: Editor): void {
    // Turns each pair of `suggestion-start` and `suggestion-end` elements into a marker called
    // `suggestion:` plus the value of its `name` attribute.
    conversion.for('upcast').dataToMarker({ view: 'suggestion' });
    conversion.for('editingDowncast').markerToHighlight({ model: 'suggestion', view: { classes: 'suggestion' } });
  }
  // The prefix puts this marker into the `suggestion` group, so the highlight converter above
  // draws it as well.
  const name = 'suggestion:insertion:own:me';
  const record = ({ model }: Editor) =>
    model.change((writer) => {
      const end = model.document.selection.focus!;
      // The first key has no marker yet, so the range starts one character before the caret: 100
      // to 101. Later keys keep that start and move only the end: 100 to 102, then 100 to 103.
      const range = writer.createRange(model.markers.get(name)?.getStart() ?? end.getShiftedBy(-1), end);
      // `addMarker` throws for a name that is already taken, hence the two branches.
      if (model.markers.has(name)) writer.updateMarker(name, { range });
      else writer.addMarker(name, { range, usingOperation: true, affectsData: true });
    });
  const plugins = [...RichTextEditor.builtinPlugins, ...pluginsOf(section)].filter(({ isOfficialPlugin }) => isOfficialPlugin);
  const editor = await SourceElementEditor.create(element, { plugins: [...plugins, Marks], initialData });
  // The command's own handler was registered earlier at the same priority, so `record` runs when
  // the letter is already in the model and the caret stands behind it.
  editor.commands.get('insertText')!.on('execute', () => record(editor));
  return editor;
}

function createSection(element: HTMLElement, initialData: string): Promise<Editor> {
  // `taggables` is the same list that `prepare` tags with, so the parts behind the tags are the
  // ones the editor is given.
  const editorConfig = { ...memoryMedia().config, initialData, locator: { path: 'section' }, tagging: { getTaggables: () => taggables } };
  return createEditor(section, element, { editorConfig, collaborationData: memoryCollaboration() });
}

/** On its page, with the cards of its changes beside it. */
function createField(_element: HTMLElement, value: string): Promise<Editor> {
  // `showField` gets no element; the parameter is there so that the function fits the signature
  // `typeInto` calls.
  return showField({ config: section, editorConfig: memoryMedia().config, collaborationData: memoryCollaboration(), taggables, value });
}

/**
 * Editors stay open under their name, so only the first run pays for creating, filling and
 * preparing one. Later runs go on typing in the same document, which is 60 characters longer each
 * time.
 */
const editors = new Map<string, Editor>();

/** Sixty keys in the middle of the text, each shown before the next. */
async function typeInto(name: string, create: typeof createBare, html: string): Promise<void> {
  let editor = editors.get(name);
  if (!editor) {
    editors.set(name, (editor = await create(document.body.appendChild(document.createElement('div')), html)));
    // Compares with the very text of `patent`, so the short section and the generated documents
    // skip the tagging. The bare engine skips it too, as `prepare` relies on the commands
    // `findAndTag` and `trackChanges`.
    if (html === patent && create !== createBare) prepare(editor);
    // Documents other than `patent` are typed into with tracking on, where the editor has that
    // command. For `patent`, `prepare` has switched tracking on and off again.
    if (editor.commands.get('trackChanges') && html !== patent) editor.execute('trackChanges');
    const root = editor.model.document.getRoot()!;
    // Puts the caret at offset 100 of the middle paragraph: index 80 of 160, or index 0 when there
    // is just one.
    editor.model.change((writer) => writer.setSelection(root.getChild(root.childCount >> 1)!, 100));
  }
  editor.editing.view.focus();
  for (let key = 0; key < 60; key++) {
    // Sixty keys spell "wheel " ten times over.
    editor.execute('insertText', { text: 'wheel '[key % 6]! });
    // A frame callback runs before the browser paints; the timeout set inside it runs afterwards.
    // Waiting for both makes every key bear its own layout and painting, instead of several keys
    // sharing one frame.
    await new Promise((shown) => requestAnimationFrame(() => setTimeout(shown)));
  }
}

/** Tags all names and deletes fifty words with changes tracked. */
function prepare(editor: Editor): void {
  const { model } = editor;
  const root = model.document.getRoot()!;
  editor.execute('findAndTag', model.createRangeIn(root), TaggableSet.fromTaggables(taggables));
  editor.execute('trackChanges');
  // Steps through indexes 0, 3, up to 147, which gives the fifty deletions; a shorter document
  // gets fewer.
  for (let index = 0; index < Math.min(root.childCount, 150); index += 3) {
    const start = model.createPositionAt(root.getChild(index)!, 4);
    // Offsets 4 to 11 cover the word "housing" in "The housing holds", well before the tagged
    // names at the paragraph's end.
    model.change((writer) => writer.setSelection(writer.createRange(start, start.getShiftedBy(7))));
    editor.execute('delete');
  }
  // The command toggles, so this second call switches tracking off and leaves the deletions as
  // suggestions.
  editor.execute('trackChanges');
}

export const typeInBareEngine = () => typeInto('bare', createBare, patent);
export const typeInSection = () => typeInto('section', createSection, patent);
export const typeInField = () => typeInto('field', createField, patent);
/**
 * Cuts after the first closing tag, 4 being the length of `</p>`, so the document is one whole
 * paragraph.
 */
export const typeInShortSection = () => typeInto('short', createSection, patent.slice(0, patent.indexOf('</p>') + 4));

/**
 * The same 160 paragraphs as in `typeWithChanges` but without a single marker, so the two differ
 * by the changes alone.
 */
export const typeWithoutChanges = () => typeInto('unchanged', createSection, changed(160, 0));
export const typeWithChanges = () => typeInto('changed', createSection, changed(160, 500));
/**
 * The same text as in `typeWithManyChanges`, five changes in each paragraph, so the two differ by
 * what the section adds to the engine.
 */
export const typeInMarkedEngine = () => typeInto('marked', createMarked, changed(600, 3_000));
export const typeWithManyChanges = () => typeInto('many changes', createSection, changed(600, 3_000));

/**
 * The element stays outside the page and the editor is not kept in `editors`, so each run covers a
 * full creation and destruction.
 */
export const makeBareEngine = async () => (await createBare(document.createElement('div'), '')).destroy();
export const makeSection = async () => (await createSection(document.createElement('div'), '')).destroy();

export async function loadFields(): Promise<void> {
  const element = document.createElement('div');
  const editor = await createEditor(tagProcessingFeatureConfigs.partName, element, {
    editorConfig: { tagging: { getTaggables: () => taggables } },
  });
  // All 200 containers share the one editor made above, so its creation is paid once.
  for (const name of names.slice(0, 200)) new RichTextContainer(editor).html = `${name} <sub>x</sub>`;
  await editor.destroy();
}
