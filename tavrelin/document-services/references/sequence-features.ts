/**
 * What sequences can be annotated with, by WIPO Standard ST.26, Annex I: feature keys, their qualifiers, and the values of some of these.
 * Documents store a few names that the standard spells otherwise; listings are written and read with the standard's.
 */
import vocabulary from './sequence-features.json';

interface Qualifiers {
  /** Without these, patent offices refuse the listing. */
  readonly mandatory: readonly string[];
  readonly optional: readonly string[];
}

const nucleotideFeatures: Readonly<Record<string, Qualifiers>> = vocabulary.nucleotideFeatures;
const qualifierValues: Readonly<Record<string, readonly string[]>> = vocabulary.qualifierValues;

export const nucleotideFeatureKeys: readonly string[] = Object.keys(nucleotideFeatures);
export const proteinFeatureKeys: readonly string[] = vocabulary.proteinFeatures;
export const proteinFeatureQualifiers: readonly string[] = ['note'];
/** @public */
export const qualifiersWithValueOptions: readonly string[] = Object.keys(qualifierValues);

/** The mandatory ones first. Undefined for an unknown key. */
export function nucleotideFeatureQualifiers(featureKey: string): readonly string[] | undefined {
  if (!Object.hasOwn(nucleotideFeatures, featureKey)) return undefined;
  const { mandatory, optional } = nucleotideFeatures[featureKey]!;
  return [...mandatory, ...optional];
}

export const mandatoryQualifiers = (featureKey: string): readonly string[] =>
  Object.hasOwn(nucleotideFeatures, featureKey) ? nucleotideFeatures[featureKey]!.mandatory : NONE;

const NONE: readonly string[] = [];
/** Empty for a qualifier whose value is free. */
export const qualifierValueOptions = (qualifier: string): readonly string[] =>
  Object.hasOwn(qualifierValues, qualifier) ? qualifierValues[qualifier]! : NONE;

/** Names that documents store, and how the standard spells them. */
const standardNames = {
  featureKey: [['peptide', 'propeptide']],
  value: [
    ['DNAseI_hypersensitive_site', 'DNase_I_hypersensitive_site'],
    ['recording_stimulatory_region', 'recoding_stimulatory_region'],
    ['autocatalyctically_spliced_intron', 'autocatalytically_spliced_intron'],
  ],
} as const;

type NameKind = keyof typeof standardNames;

export const toStandardName = (kind: NameKind, name: string): string =>
  standardNames[kind].find(([stored]) => stored === name)?.[1] ?? name;
export const fromStandardName = (kind: NameKind, name: string): string =>
  standardNames[kind].find(([, standard]) => standard === name)?.[0] ?? name;
