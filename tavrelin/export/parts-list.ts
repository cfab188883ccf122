/** The numbered parts of a document as a Word file of their own. */
import type Owner from '@ember/owner';
import type { ModelTextProxy } from 'ckeditor5';
import { replaceInvalidXmlCharacters } from '../common/text/invalid-xml-characters.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { WordStyleIds } from '../docx-library/formatting/word-style-ids.ts';
import { makeTextRun } from '../docx-library/run-text.ts';
import type { DocumentPart, PartsService } from '../drawings/figures/parts-service.ts';
import type FileService from '../services/file.ts';
import { smallWordFile } from './small-word-file.ts';
import { makeWordParagraph } from './word-document.ts';

interface PartsDocument {
  readonly parts: Pick<PartsService, 'parts'>;
}

/** Asks where to save it. */
export async function exportPartsList(owner: Owner, services: PartsDocument): Promise<void> {
  try {
    await (owner.lookup('service:file') as FileService).exportFileAs.perform(await partsListToDocxBlob(services), 'parts_list.docx');
  } catch (error) {
    captureException(error);
    (owner.lookup('service:system-message') as SystemMessages).error('Failed to export parts list.');
  }
}

export async function partsListToDocxBlob({ parts: { parts } }: PartsDocument): Promise<Blob> {
  const { heading1, normal } = WordStyleIds;
  const paragraphs = [
    makeWordParagraph(heading1, makeTextRun('LISTING OF DRAWING ELEMENTS')),
    makeWordParagraph(normal),
    ...parts.map((part) => makeWordParagraph(normal, makeTextRun(`${part.fullNumber} `), ...nameRuns(part))),
  ];
  return smallWordFile(paragraphs);
}

function nameRuns({ domContainer: { modelRange } }: DocumentPart): Element[] {
  const texts = [...modelRange.getItems()].filter((item): item is ModelTextProxy => item.is('$textProxy'));
  return texts.map((text) => {
    const has = (attribute: string) => text.hasAttribute(attribute);
    return makeTextRun(replaceInvalidXmlCharacters(text.data, ' '), {
      ...{ bold: has('bold'), italic: has('italic'), underline: has('underline'), strike: has('strikethrough') },
      ...{ subscript: has('subscript'), superscript: has('superscript') },
    });
  });
}
