/** The forms of verbs. Some pasts come out odd ("stop" has the past "stop"); callers count on them as they are. */
import type { VerbFormName, VerbForms } from './tagged-token.ts';
import { conjugationRules, tenseEndings } from './words/conjugation-rules.ts';
import { irregularVerbs } from './words/irregular-verbs.ts';
import { stressedAtEnd, verbs } from './words/verbs.ts';

const formNames: readonly string[] = ['infinitive', 'present', 'past', 'gerund', 'future', 'participle'] satisfies VerbFormName[];

/** The value itself when it names a verb form. */
export const verbFormName = (value: unknown): VerbFormName | null => (formNames.includes(value as string) ? (value as VerbFormName) : null);

/** By each of its forms, but "ground" and "bore" are verbs themselves. */
const rowOf = new Map<string, readonly string[]>();
for (const row of irregularVerbs)
  for (const form of row) if (!rowOf.has(form) && (form === row[0] || !verbs.has(form))) rowOf.set(form, row);

const infinitives = new Set([...verbs, ...irregularVerbs.map(([infinitive]) => infinitive!)]);
/** By infinitive, present and gerund. */
const verbOf = new Map([...infinitives].map((verb) => [verb, verb]));
for (const verb of infinitives) for (const form of [presentOf(verb), ...gerundsOf(verb)]) if (!verbOf.has(form)) verbOf.set(form, verb);

function presentOf(verb: string): string {
  if (/[^aeou]y$/.test(verb)) return `${verb.slice(0, -1)}ies`;
  return /(?:[sxz]|[cs]h|[^aeiou]o)$/.test(verb) ? `${verb}es` : `${verb}s`;
}

/** The usual spelling first ("labeling", "labelling"). */
function gerundsOf(verb: string): [string, ...string[]] {
  if (/[^aeiou]ie$/.test(verb)) return [`${verb.slice(0, -2)}ying`];
  if (/[^eoy]e$/.test(verb)) return [`${verb.slice(0, -1)}ing`];
  const single = `${verb}ing`;
  if (!/[aeiou][bdglmnprt]$/.test(verb)) return [single];
  const double = `${verb + verb.at(-1)}ing`;
  return /^[^aeiou]*(?:qu)?[aeiou].$/.test(verb) || stressedAtEnd.has(verb) ? [double, single] : [single, double];
}

/** The order of the forms counts: a word is read as the first form that it equals. */
export function conjugate(verb: string): VerbForms {
  const row = rowOf.get(verb);
  if (!verb || row) {
    const [infinitive, present, past, gerund, participle] = row ?? [''];
    return fillVerbForms({ infinitive, present, past, gerund, participle });
  }
  const known = verbOf.get(verb);
  if (known) {
    const gerund = verb.endsWith('ing') && verb !== known ? verb : gerundsOf(known)[0];
    const sure = { infinitive: known, present: presentOf(known), gerund, future: `will ${known}`, participle: gerund };
    return { ...formsByRule(known, 'infinitive'), ...sure };
  }
  const form = tenseEndings.find(({ ending, except }) => verb.endsWith(ending) && !except?.includes(verb))?.form ?? 'infinitive';
  return formsByRule(verb, form);
}

function formsByRule(verb: string, form: VerbFormName): VerbForms {
  const rule = conjugationRules[form].find(({ pattern, except }) => pattern.test(verb) && !except?.includes(verb));
  if (!rule) return directForms(verb);
  const forms = Object.entries(rule.forms).map(([name, change]) => [name, applyChange(verb, change)]);
  return fillVerbForms({ ...Object.fromEntries(forms), [form]: verb });
}

/** Every leading "-" takes a letter off, "+" doubles the last one; the rest is added. */
function applyChange(verb: string, change: string): string {
  const cut = /^-*/.exec(change)![0].length;
  const stem = verb.slice(0, verb.length - cut);
  return stem + change.slice(cut).replace('+', verb.at(-1)!);
}

function fillVerbForms(given: VerbForms): VerbForms {
  const { infinitive = '' } = given;
  const gerund = given.gerund ?? `${infinitive}ing`;
  return {
    infinitive,
    gerund,
    present: given.present ?? `${infinitive}s`,
    past: given.past ?? `${infinitive}ed`,
    future: `will ${infinitive}`,
    participle: given.participle ?? gerund,
  };
}

function directForms(verb: string): VerbForms {
  const infinitive = verb.replace(/ed$/, '');
  const [stem, present] = /[aeiou]$/.test(verb) ? [verb.slice(0, -1), 'es'] : [verb, 's'];
  const gerund = `${stem}ing`;
  return { infinitive, present: stem + present, past: `${stem}ed`, gerund, future: `will ${infinitive}`, participle: gerund };
}

/** Knows base forms, present forms and those in "ing". */
export const isKnownVerb = (word: string): boolean => verbOf.has(word);

const stemExceptions = new Map([
  ['coding', 'code'],
  ['putting', 'put'],
]);

const LONGEST_VERB = 60;

/** The base form of a form in "ing", also behind a prefix ("pre-heating"). */
export function stemVerb(word: string): string | null {
  if (word.length > LONGEST_VERB) return null;
  const lower = word.toLowerCase();
  const stem = stemExceptions.get(lower) ?? stemOfGerund(/^(\w+)ing$/.exec(lower)?.[1]);
  if (stem) return stem;
  const prefix = /^(?:\w+-|(?:re|un|de|over)-?)(?=.)/.exec(word)?.[0];
  const rest = prefix && stemVerb(word.slice(prefix.length));
  return rest ? prefix + rest : null;
}

function stemOfGerund(stem = ''): string | undefined {
  const candidates = [stem];
  if (/(.)\1$|ck$/.test(stem)) candidates.push(stem.slice(0, -1));
  if (/u$|[aeiouy][^aeiou]+$/.test(stem)) candidates.push(`${stem}e`);
  if (stem.endsWith('y')) candidates.push(`${stem.slice(0, -1)}ie`);
  return candidates.find((candidate) => infinitives.has(candidate));
}
