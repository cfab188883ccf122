/** Whether a feature can stand in a sequence listing. */
import {
  mandatoryQualifiers,
  nucleotideFeatureKeys,
  nucleotideFeatureQualifiers,
  proteinFeatureKeys,
  proteinFeatureQualifiers,
  qualifierValueOptions,
} from '../../../../document-services/references/sequence-features.ts';
import type { SequenceFeature } from '../../../../document-services/references/sequence.ts';

type Qualifier = SequenceFeature['qualifiers'][number];

/** "5", "<5..10", "7^8" in a sequence of so many residues. */
export function isLocationValid(location: string, length: number): boolean {
  const [, first, sign, second] = /^[<>]?(\d+)(?:(\.\.|\^)[<>]?(\d+))?$/.exec(location) ?? [];
  if (first === undefined) return false;
  const [start, end] = [Number(first), Number(second ?? first)];
  if (sign === '^') return end <= length && end === start + 1;
  return start >= 1 && end <= length && (!sign || end > start);
}

/** "join(1..5,9..12)" and the like are not looked into. */
export const isLocationWrong = (location: string, length: number): boolean => !location.includes('(') && !isLocationValid(location, length);

/** Their values may go on after a colon: "transposon:Tnp9". */
const openQualifiers = new Set(['mobile_element_type', 'satellite']);
export const hasOpenValues = (qualifier: string): boolean => openQualifiers.has(qualifier);

function isValueKnown({ name, value }: Qualifier): boolean {
  const options = qualifierValueOptions(name);
  return !value || !options.length || options.includes(hasOpenValues(name) ? value.split(':')[0]! : value);
}

/** Looks at the feature alone, not at its sequence. */
export function isInvalidSequenceFeature({ featureType, qualifiers }: SequenceFeature): boolean {
  if (nucleotideFeatureKeys.includes(featureType)) {
    const names = nucleotideFeatureQualifiers(featureType) ?? [];
    return !qualifiers.every((qualifier) => (!qualifier.name || names.includes(qualifier.name)) && isValueKnown(qualifier));
  }
  return !proteinFeatureKeys.includes(featureType) || !qualifiers.every(({ name }) => proteinFeatureQualifiers.includes(name));
}

/** Patent offices refuse a listing without them. */
export const missingQualifiers = ({ featureType, qualifiers }: SequenceFeature): readonly string[] =>
  mandatoryQualifiers(featureType).filter((name) => !qualifiers.some((qualifier) => qualifier.name === name && qualifier.value.trim()));

/** "CDS | 1..12 | codon_start = 2" */
export const featureText = ({ featureType, location, qualifiers }: SequenceFeature): string =>
  [featureType, ...(location ? [location] : []), ...qualifiers.map(({ name, value }) => `${name} = ${value}`)].join(' | ');
