/**
 * Fields that tell of the claims ("Claims 1–8 are pending") become tags in the sections of a response, which follow the claims.
 * On the way from Word to the editor, their instructions stand between marks in the text.
 */
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { claimFieldTag, claimFieldValues } from '../../document-services/claims/claim-fields.ts';
import { evaluateInstruction } from '../../docx-library/templates/field-instructions.ts';
import { findAllFields } from '../../docx-library/templates/word-fields.ts';
import type { BasicFields } from './template-data.ts';

const START = '\uE000';
const END = '\uE001';
const marked = new RegExp(`${START}([^${END}]*)${END}`, 'g');

const names = Object.keys(claimFieldValues([])) as (keyof ReturnType<typeof claimFieldValues>)[];

/** Not those that need other data as well: nobody would know it later. */
function followsClaims(instruction: string, fields: BasicFields): boolean {
  if (!names.some((name) => instruction.includes(name)) || !/^(?:IF|MERGEFIELD|DOCVARIABLE)\b/.test(instruction)) return false;
  const ofClaims = Object.fromEntries(names.map((name) => [name, fields[name]]));
  return evaluateInstruction(instruction, fields) === evaluateInstruction(instruction, ofClaims);
}

export function markClaimFields(part: Document, blocks: readonly Element[], fields: BasicFields): void {
  for (const field of findAllFields(part, blocks)) {
    if (!blocks.some((block) => block.contains(field.node))) continue; // it stood in another one
    const instruction = field.getNestedInstructionText().trim();
    if (followsClaims(instruction, fields)) field.fill(START + instruction + END, true);
  }
}

export const readClaimFields = (text: string, fields: BasicFields): string =>
  text.replaceAll(marked, (_, instruction: string) => evaluateInstruction(instruction, fields));

export const tagClaimFields = (html: string, fields: BasicFields): string =>
  html.replaceAll(marked, (_, instruction: string) => claimFieldTag(htmlToPlainText(instruction), fields).outerHTML);
