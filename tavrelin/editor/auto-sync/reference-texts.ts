/** The objects of a document whose contents reference fields copy, all in one form. */
import type { Editor, ModelDocumentFragment } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import type { AutoSyncObjects } from '../auto-sync.ts';
import type { AutoSyncContentType } from '../marker-names.ts';

/**
 * Wraps terms, sequences, compounds, R-groups and examples so that each has an id and reads and
 * writes its content by field name. The wrappers are made anew at each getTexts call and hold no
 * content, so reading and writing go straight to the source object. An unknown field name is
 * treated differently by kind. Those with one field report it and use that field anyway, R-groups
 * pass over it silently, and examples report it and do nothing.
 */
export interface ReferenceText {
  readonly id: string;
  getField(name: string): ModelDocumentFragment | null | undefined;
  setField(name: string, content: ModelDocumentFragment): void;
}

/**
 * The manager name ends up in button labels such as "Re-sync from Terms Manager", the other in
 * messages about the copy.
 */
export interface ReferenceKind {
  readonly contentType: AutoSyncContentType;
  readonly managerName: string;
  readonly uiName: string;
  getTexts(objects: AutoSyncObjects): ReferenceText[];
}

export const referenceKinds: readonly ReferenceKind[] = [
  {
    contentType: 'term',
    managerName: 'Terms Manager',
    uiName: 'term',
    // A missing getter counts as no terms. The arrow functions are needed because withOneField
    // takes get and set out of their object; a bare method would lose its term.
    getTexts: ({ getTerms }) =>
      (getTerms?.() ?? []).map((term) =>
        withOneField('term', 'definition', { id: term.id, get: () => term.getDefinition(), set: (content) => term.setDefinition(content) }),
      ),
  },
  {
    contentType: 'sequence',
    managerName: 'Sequences Manager',
    uiName: 'sequence',
    getTexts: ({ getSequences }) =>
      (getSequences?.() ?? []).map((one) =>
        withOneField('sequence', 'listing', { id: one.id, get: () => one.getListing(), set: (content) => one.setListing(content) }),
      ),
  },
  {
    contentType: 'compound',
    managerName: 'Compounds Manager',
    uiName: 'compound',
    getTexts: ({ getCompounds }) =>
      (getCompounds?.() ?? []).map((one) =>
        withOneField('compound', 'structure', { id: one.id, get: () => one.getStructure(), set: (content) => one.setStructure(content) }),
      ),
  },
  {
    contentType: 'r-group',
    managerName: 'R-Groups Manager',
    uiName: 'R-group',
    getTexts: ({ getRGroups }) =>
      (getRGroups?.() ?? []).map(({ id, descriptions }) => {
        // The field name is the id of a description, looked up at each call. For an unknown one
        // reading gives undefined and writing does nothing.
        const find = (name: string) => descriptions.find((description) => description.id === name);
        return { id, getField: (name) => find(name)?.getValue(), setField: (name, content) => find(name)?.setValue(content) };
      }),
  },
  {
    contentType: 'example',
    managerName: 'Examples Manager',
    uiName: 'Example',
    getTexts: ({ getExamples }) =>
      (getExamples?.() ?? []).map((example) => ({
        id: example.id,
        getField(name) {
          if (name === 'name') return example.getName();
          if (name === 'body') return example.getBody();
          // Undefined tells the caller that there is no content to insert.
          return void captureException(`Getting invalid example field, "${name}"`);
        },
        setField(name, content) {
          if (name === 'name') example.setName(content);
          else if (name === 'body') example.setBody(content);
          else captureException(`Setting invalid example field, "${name}"`);
        },
      })),
  },
];

interface Field {
  readonly id: string;
  get(): ModelDocumentFragment;
  set(content: ModelDocumentFragment): void;
}

/** Whatever field is asked for, this one is meant. */
function withOneField(kind: string, field: string, { id, get, set }: Field): ReferenceText {
  // Only reports, and does not stop the call: asking a term for "name" reports "Getting
  // non-definition term field" and still returns the definition.
  const check = (name: string, action: string) => {
    if (name !== field) captureException(`${action} non-${field} ${kind} field`, { name, id });
  };
  return {
    id,
    getField(name) {
      check(name, 'Getting');
      return get();
    },
    setField(name, content) {
      check(name, 'Setting');
      set(content);
    },
  };
}

/**
 * An editor configured without these objects gets an empty one, from which each kind makes an
 * empty list.
 */
export const objectsOf = ({ config }: Editor): AutoSyncObjects => config.get('autoSync')?.objects ?? {};
