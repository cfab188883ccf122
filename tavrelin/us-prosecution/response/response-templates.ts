/** Word templates of responses: shipped with the program, kept by the organisation, or uploaded for a test. */
import {
  TEMPLATE_KEY_PREFIX,
  TEMPLATE_LIBRARY_PATH,
  type LibraryFile,
  type LibraryFilesAnswer,
} from '../../../lib/service-interfaces/response-documents.ts';
import { ANSWER_MS } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { StatusCapitalization } from '../../document-services/claims/amending-state.ts';
import { Docx } from '../../docx-library/docx.ts';
import { findAllFields, findVariableField } from '../../docx-library/templates/word-fields.ts';
import type { Package } from '../package/package.ts';

/** One of the last three says where its bytes are. */
export interface ResponseTemplate {
  readonly title: string;
  /** Address of the preview picture. */
  readonly thumbnail: string;
  /** Below the resources folder. */
  readonly templateFilePath?: string;
  readonly templateBlob?: Blob;
  readonly templateFile?: LibraryFile;
}

const preview = (name: string) => `/img/response-templates/default-${name}-thumb.png`;

export const DEFAULT_TEMPLATES: readonly ResponseTemplate[] = [
  { title: 'Final/Non-Final - Style 1', thumbnail: preview('template-style-1'), templateFilePath: 'word-templates/template-1.docx' },
  { title: 'Final/Non-Final - Style 2', thumbnail: preview('template-style-2'), templateFilePath: 'word-templates/template-2.docx' },
  { title: 'Final/Non-Final - Style 3', thumbnail: preview('template-style-3'), templateFilePath: 'word-templates/template-3.docx' },
  {
    title: 'Restriction Requirement - Style 1',
    thumbnail: preview('RR-template-style-1'),
    templateFilePath: 'word-templates/rr-template-1.docx',
  },
  {
    title: 'Restriction Requirement - Style 2',
    thumbnail: preview('RR-template-style-2'),
    templateFilePath: 'word-templates/rr-template-2.docx',
  },
];

/** Beside the templates. */
export const responseResources = {
  clientLetter: 'word-templates/client-letter.docx',
  idsDocument: 'word-templates/default-ids-document.docx',
} as const;

interface TemplateSources {
  readonly api: { fetch: typeof globalThis.fetch };
  readonly backend: { buildUrl(path: string): string };
  readonly systemMessage: Pick<SystemMessages, 'error'>;
}

const THUMBNAIL = '_thumb';

/** The organisation's templates, or the built-in ones. */
export async function loadTemplates({ api, backend, systemMessage }: TemplateSources): Promise<readonly ResponseTemplate[]> {
  try {
    const answer = await api.fetch(TEMPLATE_LIBRARY_PATH, { signal: AbortSignal.timeout(ANSWER_MS) });
    if (!answer.ok) throw new Error(`The template library answered ${answer.status}.`);
    const { objects } = (await answer.json()) as LibraryFilesAnswer;
    const templates = objects.filter(({ key }) => !key.endsWith(THUMBNAIL));
    return templates.length ? templates.map((templateFile) => describe(templateFile, objects, backend)) : DEFAULT_TEMPLATES;
  } catch (error) {
    captureException(error);
    systemMessage.error('There was a problem fetching your templates. Please try again or use a Kelvo default template');
    return DEFAULT_TEMPLATES;
  }
}

function describe(templateFile: LibraryFile, files: readonly LibraryFile[], backend: TemplateSources['backend']): ResponseTemplate {
  const { key } = templateFile;
  const picture = files.find((file) => file.key === key + THUMBNAIL);
  if (!picture) throw new Error(`The template "${key}" has no picture.`);
  return { title: key.slice(TEMPLATE_KEY_PREFIX.length), thumbnail: backend.buildUrl(picture.file.remote_content ?? ''), templateFile };
}

/** Named after the title. */
export async function loadTemplateFile(
  { title, templateFilePath, templateBlob, templateFile }: ResponseTemplate,
  resourcesFolder: string,
  fetch: typeof globalThis.fetch,
): Promise<File> {
  if (templateFilePath) {
    const { files, path } = shellBridge.system;
    return new File([(await files.promises.readFile(path.join(resourcesFolder, templateFilePath))) as BlobPart], title);
  }
  if (templateBlob) return new File([templateBlob], title);
  if (!templateFile)
    throw new Error(
      'Something is wrong with the selected template. Please select a different template or contact Kelvo support for further assistance.',
    );
  const { remote_content: address = '', content_type: type = '' } = templateFile.file;
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`The template "${title}" could not be loaded: ${answer.status}.`);
  return new File([await answer.blob()], title, { type });
}

const attorneyField = /\batty(?:Name|RegNum|Email|Country|Address[12]|City|State|Zip|Phone|Fax)\b/;

/** The user is then asked who responds. */
export async function usesAttorneyFields(template: Uint8Array): Promise<boolean> {
  const { document } = (await Docx.fromZipBuffer(template)).documents;
  return findAllFields(document, document.documentElement).some((field) => attorneyField.test(field.getInstructionText()));
}

/** By the field's text switch, written exactly so. */
const capitalizations: Readonly<Record<string, StatusCapitalization>> = {
  caps: 'title',
  upper: 'capital',
  lower: 'lower',
  firstCap: 'sentence',
};

/** The document's claim statuses are then written as the template writes them. */
export async function applyClaimStatusStyle({
  services: { claims },
  templateFile,
}: Pick<Package, 'services' | 'templateFile'>): Promise<void> {
  if (!templateFile) return captureException('Cannot parse styling options from package with no template');
  const { document } = (await Docx.fromZipBuffer(templateFile.arrayBuffer)).documents;
  const field = findVariableField(document, document, 'claim.status');
  if (!field) return;
  const instruction = field.getInstruction();
  const { text = '' } = instruction.type === 'variable' ? instruction.format : {};
  claims.statusCapitalization = Object.hasOwn(capitalizations, text) ? capitalizations[text]! : 'lower';
  const format = (field.isSimple() ? field.node : field.getRNode())?.querySelector('*|rPr');
  const isOn = (name: string) => {
    const element = [...(format?.children ?? [])].find(({ localName }) => localName === name);
    return !!element && !/^(?:0|false|off)$/.test(element.getAttribute('w:val') ?? '');
  };
  claims.statusIsBold = isOn('b');
  claims.statusIsItalic = isOn('i');
}
