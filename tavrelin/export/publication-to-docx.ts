/** A published application as a Word file, made of the XML texts that the IP-data service has of its description and claims. */
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import { parseXml } from '../docx-library/dom/parse-xml.ts';
import { ooxmlEl } from '../docx-library/ooxml-functions.ts';
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import { makeTextRun, type TextRunOptions } from '../docx-library/run-text.ts';
import { publicationTable } from './publication-table.ts';

/** Runs become paragraphs when a break, a table or a paragraph of its own ends them. */
type Piece = { readonly run: Element } | { readonly block: Element } | 'break';

export async function publicationXmlToDocx(descriptions: readonly string[], claims: readonly string[], title = ''): Promise<DocxZip> {
  const folder = await shellBridge.invokeIpcCommand('getResourcesDir');
  const docxZip = await DocxZip.loadFromPath(shellBridge.system.path.join(folder, 'word-templates', 'publication.docx'));
  const { document: part } = docxZip.docx.documents;
  if (!part.documentElement) throw new Error('missing document in template');
  const place = part.getElementsByTagName('w:p')[0];
  if (!place) throw new Error('missing w:p in template');

  if (title) place.before(heading(title), ooxmlEl('p'));
  const read = descriptions.map(parsePublication).map((root) => ({ root, number: firstNumber(root) }));
  // those without a number stay where they are
  const numbered = read.filter(({ number }) => number !== undefined).sort((one, other) => one.number! - other.number!);
  for (const entry of read) place.before(...toBlocks((entry.number === undefined ? entry : numbered.shift()!).root));
  place.before(ooxmlEl('p'), heading('CLAIMS'));
  for (const root of claims.map(parsePublication)) place.before(...toBlocks(root), ooxmlEl('p'));
  place.remove();
  docxZip.docx.deleteCaches();
  docxZip.updateZip();
  return docxZip;
}

/** The service leaves ampersands unescaped. */
function parsePublication(xml: string): Element {
  const escaped = xml.replaceAll(/&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[\da-f]+);)/gi, '&amp;');
  try {
    return parseXml(escaped).documentElement;
  } catch (error) {
    throw new Error('Error parsing IP API XML', { cause: error });
  }
}

function firstNumber(root: Element): number | undefined {
  const paragraph = Array.from(root.getElementsByTagName('tsxm:p')).find((each) => each.hasAttribute('tsxm:num'));
  const number = parseInt(paragraph?.getAttribute('tsxm:num') ?? '', 10);
  return Number.isNaN(number) ? undefined : number;
}

const looks: Readonly<Record<string, TextRunOptions>> = {
  sub: { subscript: true },
  sup: { superscript: true },
  'tsxm:sub': { subscript: true },
  'tsxm:sup': { superscript: true },
  'tsxm:b': { bold: true },
  'tsxm:i': { italic: true },
  'tsxm:u': { underline: true },
};

function readPieces(node: Node, look: TextRunOptions = {}): Piece[] {
  if (!(node instanceof Element)) return node.nodeType === Node.TEXT_NODE ? [textPiece(node.textContent!, look)] : [];
  const children = () => [...node.childNodes].flatMap((child) => readPieces(child, { ...look, ...looks[node.nodeName] }));
  switch (node.nodeName) {
    case 'tsxm:p':
    case 'tsxm:li':
    case 'li':
      return ['break', ...children()];
    case 'tsxm:br':
      return ['break'];
    case 'tsxm:heading':
      return [{ block: ooxmlEl('p') }, { block: heading(node.textContent.trim()) }];
    case 'tsxm:tables':
      return [tablePiece(node)];
    case 'tsip:img': {
      const piece = textPiece('[embedded image]', look);
      return node.getAttribute('tsip:inline') === 'no' ? ['break', piece, 'break'] : [piece];
    }
    default:
      return children();
  }
}

function textPiece(text: string, look: TextRunOptions): Piece {
  try {
    return { run: makeTextRun(text.replaceAll(/\s+/g, ' '), look) };
  } catch (error) {
    captureException(error);
    return { run: makeTextRun('[failed processing text]') };
  }
}

function tablePiece(element: Element): Piece {
  try {
    return { block: publicationTable(element, toBlocks) };
  } catch (error) {
    captureException(error);
    return { run: makeTextRun('[failed to process table]') };
  }
}

/** Paragraphs and tables. What only separates elements in the XML gives no paragraph. */
function toBlocks(element: Element): Element[] {
  const blocks: Element[] = [];
  let runs: Element[] = [];
  const endParagraph = () => {
    if (runs.some(({ textContent }) => textContent.trim())) blocks.push(paragraph(runs));
    runs = [];
  };
  for (const piece of readPieces(element)) {
    if (piece !== 'break' && 'run' in piece) runs.push(piece.run);
    else endParagraph();
    if (piece !== 'break' && 'block' in piece) blocks.push(piece.block);
  }
  endParagraph();
  return blocks;
}

function paragraph(runs: readonly Element[], style?: string): Element {
  const element = ooxmlEl('p');
  const properties = ooxmlEl('pPr');
  if (style) properties.append(ooxmlEl('pStyle', { val: style }));
  element.append(properties, ...runs);
  return element;
}
const heading = (text: string): Element => paragraph([makeTextRun(text)], 'Heading1');
