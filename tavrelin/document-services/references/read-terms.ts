/** Terms as a document holds them, brought up to date: older documents keep definitions bare, or in a glossary of their own. */
import { htmlToPlainText, isEmptyHtml, textParagraph } from '../../common/text/html-text.ts';
import { termReferencePhrase } from '../../common/terms-template-settings.ts';
import { detectTermPlural } from '../../claim-language/plural-html.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord, storedHtml, storedText, type StoredRecord } from '../storage/stored-record.ts';
import { termDefinitionParagraph } from './definition-template.ts';
import { readFolderObjects, readNewerFlagKeys } from './read-objects.ts';
import type { TermData } from './stored-reference-texts.ts';

/**
 * Both flags describe the document as it was found, while termData is already the converted
 * result.
 */
export interface ReadTerms {
  readonly termData: readonly TermData[];
  /** Definitions have become sentences, which must be written though nobody edited them. */
  readonly didMigrateDefinitionTemplates: boolean;
  readonly hasGlossary: boolean;
}

/**
 * The order of steps matters. Glossary entries are merged first, so their definitions are turned
 * into sentences too and new terms have their final id by then. Terms with an empty name are
 * dropped last.
 */
export async function readTerms(filesystem: Filesystem): Promise<ReadTerms> {
  const terms = await addGlossary(await readStoredTerms(filesystem), filesystem);
  // A missing or empty definitionTemplate in the metadata marks definitions that are still bare.
  const didMigrateDefinitionTemplates = !(await readRecord(filesystem, entryPaths.termMetadata)).definitionTemplate;
  const termData = didMigrateDefinitionTemplates ? terms.map(withDefinitionSentence) : terms;
  const hasGlossary = filesystem.getFiles().some(({ directory }) => directory === entryFolders.glossary);
  return { termData: termData.filter(({ html }) => !isEmptyHtml(html)), didMigrateDefinitionTemplates, hasGlossary };
}

/** Without conversions, for reloads. */
export async function readTermFiles(filesystem: Filesystem): Promise<readonly TermData[]> {
  return (await readStoredTerms(filesystem)).filter(({ html }) => !isEmptyHtml(html));
}

async function readStoredTerms(filesystem: Filesystem): Promise<TermData[]> {
  const objects = await readFolderObjects(filesystem, entryFolders.terms, entryPaths.termMetadata);
  return objects.map(({ record, ...times }) => {
    // The key decides, not its value: a record with an empty html does not fall back to its plain
    // text.
    const html = 'html' in record ? storedHtml(record.html) : textParagraph(storedText(record.text));
    const definition = storedHtml(record.definition);
    return { html, definition, ...readPlural(html, record), flagKeys: readNewerFlagKeys(record), ...times };
  });
}

function readPlural(html: string, record: StoredRecord): Pick<TermData, 'plural' | 'isCustomPlural'> {
  const stored = storedHtml(record.plural);
  // Once the flag is stored, the plural is taken as it is, and anything but a literal true counts
  // as false. Records without the flag have it worked out from name and plural.
  if ('isCustomPlural' in record) return { plural: stored, isCustomPlural: record.isCustomPlural === true };
  const { plural, isCustom } = detectTermPlural(html, stored);
  return { plural, isCustomPlural: isCustom };
}

/** A definition of the glossary counts more than that of the term with the same name. */
async function addGlossary(terms: readonly TermData[], filesystem: Filesystem): Promise<readonly TermData[]> {
  const all = [...terms];
  // Runs parallel to `all`: the same index must mean the same term in both.
  const names = all.map(({ html }) => htmlToPlainText(html));
  for (const { record, ...times } of await readFolderObjects(filesystem, entryFolders.glossary)) {
    const name = storedText(record.term);
    const definition = textParagraph(storedText(record.definition));
    // The match is exact, including case, and finds the first term of that name.
    const index = names.indexOf(name);
    if (index >= 0) all[index] = { ...all[index]!, definition };
    else {
      const { plural, isCustom } = detectTermPlural(textParagraph(name));
      const added = { html: textParagraph(name), definition, plural, isCustomPlural: isCustom, flagKeys: [] };
      // The new id and date come after the spread so that they win over those of the glossary
      // file.
      all.push({ ...added, ...times, id: crypto.randomUUID(), dateCreated: new Date() });
      // Keeps both lists in step, and lets a later entry of the same name replace this definition
      // instead of adding a second term.
      names.push(name);
    }
  }
  return all;
}

function withDefinitionSentence(term: TermData): TermData {
  // Without this, a term that has no definition would get a sentence that defines nothing.
  if (isEmptyHtml(term.definition)) return term;
  return { ...term, definition: termDefinitionParagraph(termReferencePhrase, { id: term.id, richText: term.html }, term.definition) };
}
