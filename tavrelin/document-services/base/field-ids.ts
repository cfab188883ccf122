/** One text for every editable field of a document, so that a place can be stored as file, field and block. */
import { claimPath } from '../storage/entry-paths.ts';

export type MetaFieldId = 'meta:title' | 'meta:docket' | 'meta:filePath';
/** Entry path of the claim. */
export type ClaimFieldId = `claims/${string}`;
/** Entry path of the section. */
export type SpecFieldId = `spec/${string}`;
export type FigureFieldId = `figure:brief:${string}` | `figure:detailed:${string}`;
export type TermFieldId = `term:${string}`;
export type PartFieldId = `part:${string}`;
export type FieldId = MetaFieldId | ClaimFieldId | SpecFieldId | FigureFieldId | TermFieldId | PartFieldId;

/** A specification field carries inline data, a claim a `tagValue`. */
export type IdentifiableField = { readonly inlineData: unknown; readonly path: string } | { readonly tagValue: string };

const metaFieldIds: readonly string[] = ['meta:title', 'meta:docket', 'meta:filePath'] satisfies MetaFieldId[];

export const isMetaFieldId = (text: string): text is MetaFieldId => metaFieldIds.includes(text);
/** @public */
export const isMetaFilePathFieldId = (text: string): text is 'meta:filePath' => text === 'meta:filePath';
export const isClaimFieldId = (text: string): text is ClaimFieldId => text.startsWith('claims/');
export const isSpecFieldId = (text: string): text is SpecFieldId => text.startsWith('spec/');
export const isFigureFieldId = (text: string): text is FigureFieldId => /^figure:(brief|detailed):/.test(text);
export const isTermFieldId = (text: string): text is TermFieldId => text.startsWith('term:');
export const isPartFieldId = (text: string): text is PartFieldId => text.startsWith('part:');

const tests = [isMetaFieldId, isClaimFieldId, isSpecFieldId, isFigureFieldId, isTermFieldId, isPartFieldId];

/** The text itself when it is a field id. */
export function asFieldId(text = ''): FieldId | undefined {
  return tests.some((test) => test(text)) ? (text as FieldId) : undefined;
}

export function getFieldId(field: IdentifiableField): FieldId {
  const id = 'inlineData' in field ? asFieldId(field.path) : 'tagValue' in field ? asFieldId(claimPath(field.tagValue)) : undefined;
  if (!id) throw new Error('Could not determine field ID');
  return id;
}

export const getBriefDescFieldId = ({ id }: { readonly id: string }): FigureFieldId => `figure:brief:${id}`;
export const getDetailedDescFieldId = ({ id }: { readonly id: string }): FigureFieldId => `figure:detailed:${id}`;
export const getTermFieldId = ({ id }: { readonly id: string }): TermFieldId => `term:${id}`;
export const getPartFieldId = ({ id }: { readonly id: string }): PartFieldId => `part:${id}`;

export function getFigureIdFromFieldId(fieldId: FigureFieldId): string {
  return fieldId.split(':')[2] ?? '';
}
