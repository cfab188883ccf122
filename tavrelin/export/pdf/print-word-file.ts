/** Prints a Word file that we wrote as a PDF. */
import { jsPDF } from 'jspdf';
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { finishPdf } from '../../drawings/exchange/finish-pdf.ts';
import { BlockLayout } from './lay-out-blocks.ts';
import { linesNeed, PageWriter } from './page-writer.ts';
import { PdfFonts } from './pdf-fonts.ts';
import { WordFileReader } from './read-word-file.ts';

export async function printWordFile(zip: ZipArchive): Promise<Blob> {
  const reader = await WordFileReader.open(zip);
  const sections = await reader.readSections();
  const { width, height } = sections[0]!;
  const pdf = new jsPDF({
    unit: 'pt',
    format: [width, height],
    orientation: width > height ? 'landscape' : 'portrait',
    compress: true,
    putOnlyUsedFonts: true, // else it names fonts that it does not embed, and patent offices refuse it
  });
  const fonts = new PdfFonts(pdf);
  await fonts.load([...reader.looks.values(), ...linesNeed(sections)]);
  await new PageWriter(pdf, new BlockLayout(pdf, fonts)).write(sections);
  return new Blob([finishPdf(pdf)], { type: 'application/pdf' });
}
