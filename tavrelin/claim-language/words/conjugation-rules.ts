/** The rules by which the forms of regular verbs are made from one another. */
import type { VerbFormName } from '../tagged-token.ts';

/**
 * One way to get three forms from a fourth, the one under which the rule is listed. With "verify"
 * as infinitive, "-ies", "-ying" and "-ied" each take off the "y" and give "verifies", "verifying"
 * and "verified". Participle and future occur in no rule.
 */
export interface ConjugationRule {
  /**
   * Tested against the whole word and tied to its end. It often looks further back than the
   * letters that are changed: "storing" fits by its "or" before "ing", which tells that the
   * infinitive needs an "e" again.
   */
  readonly pattern: RegExp;
  /** The other forms: each leading "-" takes a letter off the word, "+" doubles its last one, the rest is added. */
  readonly forms: Readonly<Partial<Record<VerbFormName, string>>>;
  /**
   * Words that the pattern fits but the rule must pass over, leaving them to later rules. "refer"
   * is excepted from the first rule for "er" alone and so reaches the second, which gives
   * "referring". An exception in the last rule of a form, as "focus" has, can leave a word with no
   * rule at all.
   */
  readonly except?: readonly string[];
}

/**
 * The three texts have no names of their own; their meaning comes from their place, which must
 * match the three form names at the head of the group. The exceptions are one text parted by
 * single spaces.
 */
type Row = readonly [pattern: RegExp, one: string, two: string, three: string, except?: string];

/**
 * Pairs the form names with the texts of each row by position and keeps the order of the rows, on
 * which the choice of rule depends. In the gerund group "stopping" meets "----", "----s" and
 * "---ed": four letters off give "stop" and "stops", three off give "stopped".
 */
const rules = ([one, two, three]: readonly [VerbFormName, VerbFormName, VerbFormName], ...rows: Row[]): ConjugationRule[] =>
  rows.map(([pattern, first, second, third, except]) => ({
    pattern,
    forms: { [one]: first, [two]: second, [three]: third },
    except: except?.split(' '),
  }));

/** By the form that the word has. The first rule that fits is applied. */
export const conjugationRules: Readonly<Record<VerbFormName, readonly ConjugationRule[]>> = {
  infinitive: rules(
    ['present', 'gerund', 'past'],
    [/(?:ae|te|ge|ure|nce|gle|ise)$/, 's', '-ing', '-ed', 'ate overate'],
    [/[^aeou]y$/, '-ies', '-ying', '-ied'],
    [/[td]er$/, 's', 'ing', 'ed'],
    [/[bd]le$/, 's', '-ing', '-ed'],
    [/(?:ish|ch|[aeiou]ss|[aeiouy]x)$/, 'es', 'ing', 'ed'],
    [
      /(?:ion|end|ent|ect)$/,
      's',
      'ing',
      'ed',
      'sent bent overspent misspent went kent outwent forwent spent pent lent underwent rent unbent shent',
    ],
    [/ome$/, 's', '-ing', '---ame'],
    [
      /[aeiou][ptn]$/,
      's',
      '+ing',
      '',
      'abandon attain ban coin complain constrain contain detain disdain drain entertain explain feign gain heat join lean maintain ' +
        'mean obtain ordain pertain rain remain retain sustain train wean',
    ],
    [/er$/, 's', 'ing', 'ed', 'refer transfer infer confer prefer defer differ stir occur'],
    [/er$/, 's', 'ring', 'red'],
  ),
  present: rules(
    ['infinitive', 'gerund', 'past'],
    [/[tzlshicgrvdnkmu]es$/, '-', '--ing', '--ed'],
    [/(?:n[dtk]|c[kt]|[eoi]n|il|er|a[ytrl])s$/, '-', '-ing', '-ed'],
    [/ows$/, '-', '-ing', '---ew'],
    [/ops$/, '-', '-ping', '-ped'],
    [/[eirs]ts$/, '-', '-ting', '-ted'],
    [/lls$/, '-', '-ing', '-ed'],
    [/els$/, '-', '-ling', '-led'],
    [/s$/, '-', '-ing', '-ed', 'focus'],
  ),
  gerund: rules(
    ['infinitive', 'present', 'past'],
    [/pping$/, '----', '----s', '---ed'],
    [/lling$/, '---', '---s', '---ed'],
    [/tting$/, '----', '----s', '----'],
    [/ssing$/, '---', '---es', '---ed'],
    [/gging$/, '----', '----s', '---ed'],
    [/[b-df-hj-np-tv-z]ying$/, '---', '----ies', '----ied'],
    [/i(?:[a-wyz]|ev)ing$/, '---e', '---es', '---ed', 'obtaining'],
    [/(?:u[rtcbs]|[bdtpkg]l|n[cg]|a[gdkvtcs]|[dr]g|yz|o[rlsp]|cre)ing$/, '---e', '---es', '---ed'],
    [/(?:[cs]h|[aeiouy]x)ing$/, '---', '---es', '---ed'],
    [/..ing$/, '---', '---s', '---ed'],
  ),
  past: rules(
    ['infinitive', 'present', 'gerund'],
    [/[sc]hed$/, '--', '--es', '--ing'],
    [/[tg]led$/, '-', '-s', '--ing'],
    [/ssed$/, '--', '--es', '--ing'],
    [/pped$/, '---', '---s', '--ing'],
    [/tted$/, '---', '---s', '--ing'],
    [/gged$/, '---', '---s', '--ing'],
    [/(?:h|ion|n[dt]|ai.|[cs]t|pp|all|ss|tt|int|ail|en|oo.|er|k|p|w|our|rt|ght)ed$/, '--', '--s', '--ing'],
    [/.[^aeiou]ed$/, '-', '-s', '--ing'],
    [/ied$/, '---y', '-s', '---ying'],
    [/.oed$/, '--', '--s', '--ing'],
    [/[rl]ew$/, '--ow', '--ows', '--owing', 'brew drew withdrew crew screw unscrew'],
    [/[pnl]t$/, '-', '-s', '-ing', 'halt'],
  ),
  participle: [],
  future: [],
};

/**
 * Words in "nt" that are not past forms, unlike "sent" or "meant". They are excepted from the
 * ending "nt" alone: "count" fits no earlier ending and is passed over there too, so no entry
 * gives it a form. The first text must end in a space, or "implant" and "invent" would run
 * together.
 */
const notPast = (
  'present count mount accent appoint chant comment consent decant decrement grant hunt increment discount dismount unmount implant ' +
  'invent print patent plant punt recant rent segment shunt tint vent'
).split(' ');

/** What form a word is taken for, by its ending; the first that fits counts. */
export const tenseEndings: readonly { readonly ending: string; readonly form: VerbFormName; readonly except?: readonly string[] }[] = `
ing gerund
tes present
ate infinitive
zes present
ize infinitive
ers les es ts ns present
er le infinitive
acks ends ands ocks present
tion infinitive
lays present
rify infinitive
eads present
ress infinitive
lls els present
ify age infinitive
ils ows present
nce ect infinitive
nds present
ise ine infinitive
nks present
ish ace infinitive
cks present
ash ure tch infinitive
ngs present
end ack infinitive
mps ays present
and ute ade ock ite infinitive
rks present
ase ose use infinitive
ams ars ops ffs als present
ive int nge infinitive
urs lds ews ips present
lay est ain ant ass ess iss oss uss infinitive
s present
ed lt nt pt ew ld past
`
  .trim()
  .split('\n')
  .flatMap((line) => {
    // A line holds one or more endings and, last, the form they stand for. Lines and endings keep
    // their order, since the first fit counts: "press" meets "ress" and is an infinitive before
    // the bare "s" could make it a present. A longer ending therefore has to come before a shorter
    // one that it ends in, if their forms differ.
    const words = line.split(' ');
    // Taking the form off the end also shortens words, so this must happen before the endings are
    // mapped. The cast is unchecked: a misspelled form in the text would pass the type checker.
    const form = words.pop() as VerbFormName;
    // Each ending becomes an entry of its own, with the form of its line. Only "nt" has
    // exceptions; for the others except is undefined.
    return words.map((ending) => ({ ending, form, except: ending === 'nt' ? notPast : undefined }));
  });
