/** Fills the fields of a Word template, in its text, headers, footers and notes, and keeps their values in the file for Word's own fields. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { imageMimeTypesMap } from '../../common/files/mime-types.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { locateParts } from '../../docx-library/package/package-parts.ts';
import { findAllFields } from '../../docx-library/templates/word-fields.ts';
import type { BasicFields, MediaMap, PackageTemplateData, ProcessPart, RelMap } from './template-data.ts';
import { WordAdditions } from './word-additions.ts';
import { CONTENT_TYPES, getXml, partsOfType, putXml } from './word-archive.ts';

const wordType = (name: string) => `application/vnd.openxmlformats-officedocument.wordprocessingml.${name}+xml`;
const MAIN = wordType('document.main');
const FILLED_TYPES = [MAIN, ...['footnotes', 'endnotes', 'header', 'footer'].map(wordType)];
const IMAGE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/image';

const fillAllFields: ProcessPart = (part, { basicFields }) => fillBasicFields(part, part, basicFields, { replaceFields: true });

/** Changes the archive. */
export async function fillTemplate(
  template: ZipArchive,
  data: PackageTemplateData,
  processBody: ProcessPart = fillAllFields,
  processOther: ProcessPart = fillAllFields,
): Promise<ZipArchive> {
  await writeVariables(template, data.basicFields);
  const relMap = await writeMedia(template, data.mediaMap);
  for (const { path, type } of partsOfType(await getXml(template, CONTENT_TYPES), FILLED_TYPES)) {
    const part = await getXml(template, path);
    await (type === MAIN ? processBody : processOther)(part, { ...data, relMap });
    putXml(template, path, part);
  }
  return template;
}

export const fillTemplateForResponse = (template: ZipArchive, data: PackageTemplateData): Promise<ZipArchive> =>
  fillTemplate(template, data);

/** Without `replaceFields` they stay fields that Word can update. */
export function fillBasicFields(
  part: Document,
  nodes: Node | readonly Node[],
  fields: BasicFields,
  { replaceFields = false }: { readonly replaceFields?: boolean } = {},
): void {
  // those inside others come first: a condition needs their values
  for (const field of findAllFields(part, nodes).reverse()) {
    const instruction = field.getInstruction();
    if (instruction.type !== 'unknown') field.fill(instruction.evaluate(fields), replaceFields);
  }
}

/** The template's own variables keep their places. */
async function writeVariables(template: ZipArchive, fields: BasicFields): Promise<void> {
  const { path } = (await locateParts(template))['settings.xml'];
  const settings = await getXml(template, path);
  const root = settings.documentElement;
  const make = (name: string, attributes: Readonly<Record<string, string>> = {}) => {
    const element = settings.createElementNS(wordNamespace, `w:${name}`);
    for (const key in attributes) element.setAttributeNS(wordNamespace, `w:${key}`, attributes[key]!);
    return element;
  };
  const own = Array.from(settings.querySelectorAll('*|docVars > *|docVar'), (element) => [
    element.getAttribute('w:name'),
    element.getAttribute('w:val'),
  ]);
  const variables = new Map([
    ...own.filter(([, value]) => value),
    ...Object.entries(fields).map(([name, value]) => [name, String(value ?? '')]),
  ] as [string, string][]);
  for (const old of root.querySelectorAll(':scope > *|docVars, :scope > *|proofState')) old.remove();
  const list = make('docVars');
  for (const [name, val] of variables) list.append(make('docVar', { name, val }));
  insertInOrder(root, list);
  insertInOrder(root, make('proofState', { spelling: 'dirty', grammar: 'dirty' }));
  putXml(template, path, settings);
}

/** By content type; of several extensions the last one counts: ".jpg", ".tif". */
const extensions = new Map<string, string>(Object.entries(imageMimeTypesMap).map(([extension, type]) => [type, extension]));

export async function writeMedia(template: ZipArchive, media: MediaMap): Promise<RelMap> {
  const additions = await WordAdditions.open(template);
  const entries = Object.entries(media).map(([hash, { buffer, contentType, cx, cy }]) => {
    const file = { folder: 'media', name: 'image', extension: extensions.get(contentType)!, contentType, bytes: buffer };
    return [hash, { rId: additions.addFile(file, IMAGE), cx, cy }] as const;
  });
  additions.write();
  return Object.fromEntries(entries);
}
