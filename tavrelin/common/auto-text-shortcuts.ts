/** The shortcuts that every user starts with, and what later versions add to a stored list. "{#}" stands for digits, here and there. */
import { capitalized } from './text/capitalized.ts';

export interface Shortcut {
  readonly shortcut: string;
  readonly phrase: string;
}

export interface ShortcutMigrations {
  /** Phrases once began with a capital; now the typed shortcut decides. */
  readonly case?: boolean;
  /** 1 when absent. */
  readonly defaultsVersion?: number;
}

export const currentMigrations: ShortcutMigrations = { case: true, defaultsVersion: 3 };

const VERSIONS: readonly (readonly [shortcut: string, phrase: string])[][] = [
  [
    ['eoi', 'examples of __ include but are not limited to'],
    ['iaa', 'in another aspect,'],
    ['iae', 'in another embodiment,'],
    ['iee', 'in the exemplary embodiments,'],
    ['ioa', 'in one aspect,'],
    ['ioe', 'in one embodiment,'],
    ['isa', 'in some aspects,'],
    ['ise', 'in some embodiments,'],
    ['oos', 'one of ordinary skill in the art will appreciate'],
    ['(r)', '®'],
    ['(tm)', '™'],
    ['1/2', '½'],
    ['1/3', '⅓'],
    ['1/4', '¼'],
    ['2/3', '⅔'],
    ['3/4', '¾'],
    ['---', '—'],
    ['--', '–'],
    ['->', '→'],
    ['<-', '←'],
    ['<=', '≤'],
    ['>=', '≥'],
    ['!=', '≠'],
    ['...', '…'],
    ['(c)', '©'],
  ],
  [['seq{#}', 'SEQ ID NO: {#}']],
  [
    ['examappr', 'the Examiner may therefore appreciate that'],
    ['oastates', 'the Office Action states that'],
    ['apps', 'applicant submits'],
    ['apprs', 'applicant respectfully submits'],
    ['apprt', 'applicant respectfully traverses'],
  ],
];

const versions = VERSIONS.map((rows) => rows.map(([shortcut, phrase]): Shortcut => ({ shortcut, phrase })));
export const defaultShortcuts: readonly Shortcut[] = versions.flat();

/** A stored list with the defaults that it does not know yet. */
export function migrateShortcuts(
  stored: readonly Shortcut[],
  { case: isCaseMigrated, defaultsVersion = 1 }: ShortcutMigrations,
): Shortcut[] {
  const migrated = isCaseMigrated ? stored : stored.map((entry) => defaultShortcuts.find(isOldFormOf(entry)) ?? entry);
  return [...migrated, ...versions.slice(defaultsVersion).flat()];
}

const isOldFormOf = (stored: Shortcut) => (entry: Shortcut) =>
  entry.shortcut === stored.shortcut && capitalized(entry.phrase) === stored.phrase;
