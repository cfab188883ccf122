/**
 * Characters that Word writes in a symbol font, as ordinary characters. Each table begins at code 0x20, 16 codes a line.
 * "?" stands for a code without a usable character, \0 for one that the font does not have.
 */

const SYMBOL =
  ' !∀#∃%&∍()∗+,−./' +
  '0123456789:;<=>?' +
  '≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟ' +
  'ΠΘΡΣΤΥςΩΞΨZ[∴]⊥_' +
  '?αβχδεφγηιϕκλμνο' +
  'πθρστυϖωξψζ{|}~?' +
  '????????????????' +
  '????????????????' +
  '?ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓' +
  '°±″≥×∝∂∙÷≠≡≈…??↵' +
  'ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉' +
  '∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓' +
  '◊\u3008®©™∑??????????' +
  '?\u3009∫⌠?⌡??????????';

const WINGDINGS_3 =
  ' ⭠⭢⭡⭣⭦⭧⭩⭨⭰⭲⭱⭳⭶⭸⭻' +
  '⭽⭤⭥⭪⭬⭫⭭⭍⮠⮡⮢⮣⮤⮥⮦⮧' +
  '⮐⮑⮒⮓⮂⮃⭾⭿⮄⮆⮅⮇⮏⮍⮎⮌' +
  '⭮⭯⎋⌤⌃⌥⎵⍽⇪⮸🢠🢡🢢🢣🢤🢥' +
  '🢦🢧🢨🢩🢪🢫←→↑↓↖↗↙↘🡘🡙' +
  '▲▼△▽◄►◁▷◣◢◤◥🞀🞂🞁\0' +
  '🞃▲▼◀▶⮜⮞⮝⮟🠐🠒🠑🠓🠔🠖🠕' +
  '🠗🠘🠚🠙🠛🠜🠞🠝🠟🠀🠂🠁🠃🠄🠆🠅' +
  '🠇🠈🠊🠉🠋🠠🠢🠤🠦🠨🠪🠬🢜🢝🢞🢟' +
  '🠮🠰🠲🠴🠶🠸🠺🠹🠻🢘🢚🢙🢛🠼🠾🠽' +
  '🠿🡀🡂🡁🡃🡄🡆🡅🡇⮨⮩⮪⮫⮬⮭⮮' +
  '⮯🡠🡢🡡🡣🡤🡥🡧🡦🡰🡲🡱🡳🡴🡵🡷' +
  '🡶🢀🢂🢁🢃🢄🢅🢇🢆🢐🢒🢑🢓🢔🢖🢕' +
  '🢗';

const table = (characters: string): readonly string[] => [...'?'.repeat(0x20), ...characters];

/** By font name; the index is the code. */
export const symbolFontTables: Readonly<Record<string, readonly string[]>> = {
  Symbol: table(SYMBOL),
  'Wingdings 3': table(WINGDINGS_3),
};

/** Word also writes a symbol as a private character, 0xF000 above its code. */
const PRIVATE = 0xf000;

export function mapSymbolCharacter(character: string, characters: readonly string[]): string {
  if (character === '\u00a0') return character; // a blank looks the same in every font
  const code = character.codePointAt(0)!;
  const mapped = characters[code < PRIVATE ? code : code - PRIVATE];
  return !mapped || mapped === '\0' ? character : mapped;
}
