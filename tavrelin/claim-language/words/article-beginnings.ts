/** Word beginnings that tell the indefinite article. Case counts: "an NFC tag", but "a Newton". */

/** Also with a capital. */
const vowelSounds = `a e i o u hour honest honor honour heir onerou ush utm utt unid unill unim unin uniss`;
const consonantSounds = `
eu ewe once one ouija u- ubi ukr ura ure uri uro us ut unanim
uni unidim unidir unimo
`;
/** Letters whose names begin with a vowel, spoken one by one ("an LED", "an x-ray"). */
const spelledLetters = 'FHLMNRSX';
const spokenAsWords = 'FIFO FINFET HEPA HVAC LAN LASER LIDAR LIFO MAC MEMS MIMO MOSFET NAND NOR RADAR RAM ROM SAN SCADA SCARA SIM SONAR';
/** Eight, eleven, eighteen; but one hundred and ten. */
const spokenNumbers = '8 11 18';

export const articleBeginnings: ReadonlyMap<string, 'a' | 'an'> = build();
export const longestBeginning = Math.max(...[...articleBeginnings.keys()].map(({ length }) => length));

function build(): Map<string, 'a' | 'an'> {
  const beginnings = new Map<string, 'a' | 'an'>();
  const add = (texts: Iterable<string>, article: 'a' | 'an'): void => {
    for (const text of texts) beginnings.set(text, article);
  };
  const words = (text: string): string[] => text.trim().split(/\s+/);
  const letters = [...'abcdefghijklmnopqrstuvwxyz'];
  const capitalised = (text: string): string => text[0]!.toUpperCase() + text.slice(1);

  add(spelledLetters, 'an');
  for (const letter of spelledLetters) {
    add([`${letter.toLowerCase()}-`], 'an');
    add(
      letters.map((next) => letter + next),
      'a',
    );
  }
  add(words(spokenAsWords), 'a');
  for (const [texts, article] of [
    [vowelSounds, 'an'],
    [consonantSounds, 'a'],
  ] as const)
    for (const text of words(texts)) add([text, capitalised(text)], article);
  add(
    letters.map((next) => `U${next}`).filter((text) => !beginnings.has(text)),
    'an',
  );
  add(['U'], 'a');
  for (const number of words(spokenNumbers)) {
    add([number], 'an');
    if (number.length > 1)
      add(
        [...'0123456789'].map((digit) => number + digit),
        'a',
      );
  }
  return beginnings;
}
