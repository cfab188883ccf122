/** The finished file of the PDF library. */
import type { jsPDF } from 'jspdf';

/** Said of every embedded font. There is no collection of characters of that name, and strict readers refuse it. */
const WRONG = '/Ordering (Identity-H)';
const RIGHT = '/Ordering (Identity)  '; // as long, since the file counts its bytes

export function finishPdf(pdf: jsPDF): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(pdf.output('arraybuffer'));
  const text = new TextDecoder('latin1').decode(bytes);
  for (let at = text.indexOf(WRONG); at >= 0; at = text.indexOf(WRONG, at + 1)) bytes.set(new TextEncoder().encode(RIGHT), at);
  return bytes;
}
