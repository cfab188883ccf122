/** A document with claims. In their texts "{1,2}" is a reference to claims 1 and 2, and "|" begins a new clause. */
import { onTestFinished } from 'vitest';
import { createTagSpan } from '../../../editor/tag-data.ts';
import { ServicesManager } from '../services-manager.ts';
import type { Claim } from '../../claims/claim.ts';

export async function openClaims(texts: readonly string[], previousStatus?: Claim['amendingState']['previousStatus']) {
  const services = await ServicesManager.initialize();
  onTestFinished(() => services.destroy());
  const { claims } = services;
  const ids = texts.map(() => crypto.randomUUID());
  for (const [index, text] of texts.entries())
    await claims.addClaim({ tagValue: ids[index]!, html: claimHtml(text, ids), ...(previousStatus && { previousStatus }) });
  await tagsAreRight();
  return { services, claims, show: () => claims.claims.map(show) };
}

export const claimHtml = (text: string, ids: readonly string[]): string =>
  text
    .split('|')
    .map((clause) => `<p>${clause.replaceAll(/\{([\d,]+)\}/g, (_, numbers: string) => reference(numbers, ids))}</p>`)
    .join('');

function reference(numbers: string, ids: readonly string[]): string {
  const value = numbers.split(',').map((number) => ids[Number(number) - 1]!);
  return createTagSpan('claim', value.join(','), `claim ${numbers.replace(',', ' or ')}`).outerHTML;
}

/** References follow within the same turn. */
export const tagsAreRight = (): Promise<void> => new Promise((next) => setTimeout(next));

export function show({ number, text, domContainer, parents }: Claim): string {
  const isBroken = domContainer.tags.some(({ tagData }) => tagData.broken);
  return `${number} < ${parents.map((parent) => parent.number).join()}${isBroken ? '!' : ''}: ${text.replaceAll('\n', '|')}`;
}
