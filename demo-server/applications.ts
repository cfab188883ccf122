/** US applications of the demo: those whose office actions try out how such letters are read. Everyone and everything in them is invented. */
import { readFileSync } from 'node:fs';
import { letterFile } from './office-action.ts';

/**
 * Turns a folder of sample letters into the applications that the demo serves. `expected.json`
 * gives each letter's application, code, date and title, and the HTML file of the same name gives
 * its text, from which art unit, examiner and number of claims are picked. Letters with a known
 * code are grouped by application when the module loads, and each group becomes one record with
 * its letters, claims and specification. The Word files are made only when their `wordFile` is
 * called.
 */
export interface DemoApplication {
  /** "18104552" */
  readonly number: string;
  /** Fields of the patent office's metadata. */
  readonly metadata: Readonly<Record<string, unknown>>;
  /** Newest first. */
  readonly documents: readonly DemoDocument[];
}

/**
 * `wordFile` is a function, so that listing the documents builds none of them. It is absent where
 * there is no Word file, as with the specification.
 */
export interface DemoDocument {
  readonly code: string;
  readonly title: string;
  /** "2025-07-03" */
  readonly date: string;
  /** Beside the PDF that there is of each. */
  readonly wordFile?: () => Uint8Array;
}

interface Letter {
  readonly application: string;
  readonly code: string;
  /** MM/DD/YYYY */
  readonly date: string;
  /**
   * The title of the invention, whereas `title` of a `DemoDocument` names the kind of document.
   */
  readonly title: string;
}

const folder = new URL('../tavrelin/prosecution/office-action/fixtures/', import.meta.url);
const read = (name: string): string => readFileSync(new URL(name, folder), 'utf8');

/**
 * Also decides which letters belong to an application: those with other codes are left out of
 * `applications`.
 */
const titles: Readonly<Record<string, string>> = {
  CTNF: 'Non-Final Rejection',
  CTFR: 'Final Rejection',
  CTRS: 'Restriction Requirement',
  CTEQ: 'Ex Parte Quayle Action',
};
const FILED = '2020-02-03';
const INVENTOR = 'Marit Solvang';
const DAY_MS = 86_400_000;

/** By the names of the letters. */
export const letters: Readonly<Record<string, Letter>> = JSON.parse(read('expected.json'));

/**
 * Takes the text after a bare `<h1>` or `<p>` up to the next tag. Of the entities only `&amp;` is
 * decoded, and any run of white space becomes one space.
 */
export const paragraphsOf = (name: string): string[] =>
  (read(`${name}.html`).match(/(?<=<(?:h1|p)>)[^<]+/g) ?? []).map((text) => text.replaceAll('&amp;', '&').replace(/\s+/g, ' ').trim());
/**
 * The first art unit in the text counts; a letter that names none gets 1791.
 */
const artUnitOf = (text: string): string => /Art\s+Unit:?\s+(\d{4})/.exec(text)?.[1] ?? '1791';

/** As the patent office sends it. Its server writes the file two days before the letter leaves. */
export function officeActionOf(name: string): Uint8Array {
  const { application, code, date, title } = letters[name]!;
  const paragraphs = paragraphsOf(name);
  // The dates change form here: the filing date becomes 02/03/2020, and the server's date is a
  // string of milliseconds since 1970.
  return letterFile(paragraphs, {
    FormattedApplicationNumber: application,
    ApplicantName: INVENTOR,
    HeaderArtUnit: artUnitOf(paragraphs.join(' ')),
    ApplicationDate: FILED.replace(/^(.+)-(.+)-(.+)$/, '$2/$3/$1'),
    LastModifiedServerDate: String(Date.parse(date) - 2 * DAY_MS),
    InventionTitle: title,
    Name: titles[code] ?? code,
  });
}

/** As many as the letters speak of. */
function claimsOf(names: readonly string[], title: string): Uint8Array {
  const lists = names.flatMap(
    (name) =>
      paragraphsOf(name)
        .join(' ')
        .match(/\bclaims?\s[\d\s,and-]+/gi) ?? [],
  );
  // The highest number in any list of claims is the count: "claims 1-3, 7 and 12" gives 12. The 1
  // keeps one claim where the letters mention none.
  const count = Math.max(...lists.flatMap((list) => list.match(/\d+/g) ?? []).map(Number), 1);
  const claims = Array.from({ length: count }, (_, index) =>
    index ? `The invention of claim 1, further comprising part ${index + 1}.` : `${title}, comprising a body and a part that moves in it.`,
  );
  return letterFile(claims.map((claim, index) => `${index + 1}. (Original) ${claim}`));
}

/**
 * `names` must not be empty, and all its letters must have a code in `titles`; the filter and the
 * grouping below see to both. The title is that of the first letter.
 */
function applicationOf(application: string, names: readonly string[]): DemoApplication {
  const { title } = letters[names[0]!]!;
  const text = names.flatMap(paragraphsOf).join(' ');
  // The examiner is the first name in capitals between slashes, as in a signature. The last word
  // goes to the front below: "SAM E EXAMPLE" becomes "EXAMPLE, SAM E".
  const [, examiner = 'SAM E EXAMPLE'] = /\/([A-Z]+(?: [A-Z])? [A-Z]+)\//.exec(text) ?? [];
  const officeActions = names.map((name): DemoDocument => {
    const { code, date } = letters[name]!;
    // MM/DD/YYYY becomes YYYY-MM-DD, the order in which comparing strings also compares dates; the
    // sorting below needs that.
    return { code, title: titles[code]!, date: date.replace(/^(.+)\/(.+)\/(.+)$/, '$3-$1-$2'), wordFile: () => officeActionOf(name) };
  });
  return {
    number: application.replace(/\D/g, ''),
    metadata: {
      filingDate: FILED,
      firstApplicantName: 'Pellworm Industries, Ltd.',
      applicantBag: [{}, {}],
      firstInventorName: INVENTOR,
      inventorBag: [{}],
      customerNumber: '99001',
      class: '429',
      earliestPublicationNumber: 'US20240258608A1',
      inventionTitle: title.toUpperCase(),
      groupArtUnitNumber: artUnitOf(text),
      applicationConfirmationNumber: 7730,
      docketNumber: `MO-${application.slice(-3)}-US`,
      examinerNameText: examiner.replace(/^(.+) (\S+)$/, '$2, $1'),
    },
    documents: [
      ...officeActions.sort((one, other) => other.date.localeCompare(one.date)),
      { code: 'CLM', title: 'Claims', date: FILED, wordFile: () => claimsOf(names, title) },
      { code: 'SPEC', title: 'Specification', date: FILED },
    ],
  };
}

const answerable = Object.keys(letters).filter((name) => letters[name]!.code in titles);

/**
 * Applications come in the order in which their first letter stands in `expected.json`.
 */
export const applications: readonly DemoApplication[] = Array.from(
  Map.groupBy(answerable, (name) => letters[name]!.application),
  ([application, names]) => applicationOf(application, names),
);
