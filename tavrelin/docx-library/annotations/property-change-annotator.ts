/** Writes tracked changes of formats: Word shows the recorded state as the former one. */
import { DocxAnnotator } from './docx-annotator.ts';
import { cloneElement, ooxmlEl } from '../ooxml-functions.ts';

/** A record may hold neither records nor what belongs to the paragraph mark and the section. */
const notRecorded = new Set(['rPrChange', 'pPrChange', 'sectPr']);

export class PropertyChangeAnnotator extends DocxAnnotator {
  makeAnnotation(tag: string): Element {
    if (!/[rp]PrChange/.test(tag)) throw new Error(`Unknown annotation tag ${tag}`);
    return ooxmlEl(tag, this.newAnnotationAttrs());
  }

  /** Takes a `w:rPr` or `w:pPr`. Records the formats as they are now; change them afterwards. */
  trackChangesTo(propertiesElement: Element): void {
    const change = this.makeAnnotation(`${propertiesElement.tagName}Change`);
    const former = cloneElement(propertiesElement);
    for (const child of [...former.children]) {
      if (notRecorded.has(child.localName) || (former.localName === 'pPr' && child.localName === 'rPr')) child.remove();
    }
    change.append(former);
    for (const child of [...propertiesElement.children]) if (child.localName === change.localName) child.remove();
    propertiesElement.append(change);
  }
}
