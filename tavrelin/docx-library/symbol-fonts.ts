/** Text set in a symbol font: its character codes in Unicode. */

/** Sixteen codes a row from 32 on; "?" has no character, "-" is not in the font. Codes below 32 have no character either. */
const tables: Readonly<Record<string, readonly string[]>> = {
  Symbol: readTable(`
  0020 0021 2200 0023 2203 0025 0026 220D 0028 0029 2217 002B 002C 2212 002E 002F
  0030 0031 0032 0033 0034 0035 0036 0037 0038 0039 003A 003B 003C 003D 003E ?
  2245 0391 0392 03A7 0394 0395 03A6 0393 0397 0399 03D1 039A 039B 039C 039D 039F
  03A0 0398 03A1 03A3 03A4 03A5 03C2 03A9 039E 03A8 005A 005B 2234 005D 22A5 005F
  ? 03B1 03B2 03C7 03B4 03B5 03C6 03B3 03B7 03B9 03D5 03BA 03BB 03BC 03BD 03BF
  03C0 03B8 03C1 03C3 03C4 03C5 03D6 03C9 03BE 03C8 03B6 007B 007C 007D 007E ?
  ? ? ? ? ? ? ? ? ? ? ? ? ? ? ? ?
  ? ? ? ? ? ? ? ? ? ? ? ? ? ? ? ?
  ? 03D2 2032 2264 2044 221E 0192 2663 2666 2665 2660 2194 2190 2191 2192 2193
  ? 00B1 2033 2265 00D7 221D 2202 2219 00F7 2260 2261 2248 2026 ? ? 21B5
  2135 2111 211C 2118 2297 2295 2205 2229 222A 2283 2287 2284 2282 2286 2208 2209
  2220 2207 00AE 00A9 2122 220F 221A 22C5 00AC 2227 2228 21D4 21D0 21D1 21D2 21D3
  25CA 2329 00AE 00A9 2122 2211 ? ? ? ? ? ? ? ? ? ?
  ? 232A 222B 2320 ? 2321 ? ? ? ? ? ? ? ? ? ?`),
  'Wingdings 3': readTable(`
  0020 2B60 2B62 2B61 2B63 2B66 2B67 2B69 2B68 2B70 2B72 2B71 2B73 2B76 2B78 2B7B
  2B7D 2B64 2B65 2B6A 2B6C 2B6B 2B6D 2B4D 2BA0 2BA1 2BA2 2BA3 2BA4 2BA5 2BA6 2BA7
  2B90 2B91 2B92 2B93 2B82 2B83 2B7E 2B7F 2B84 2B86 2B85 2B87 2B8F 2B8D 2B8E 2B8C
  2B6E 2B6F 238B 2324 2303 2325 23B5 237D 21EA 2BB8 1F8A0 1F8A1 1F8A2 1F8A3 1F8A4 1F8A5
  1F8A6 1F8A7 1F8A8 1F8A9 1F8AA 1F8AB 2190 2192 2191 2193 2196 2197 2199 2198 1F858 1F859
  25B2 25BC 25B3 25BD 25C4 25BA 25C1 25B7 25E3 25E2 25E4 25E5 1F780 1F782 1F781 -
  1F783 25B2 25BC 25C0 25B6 2B9C 2B9E 2B9D 2B9F 1F810 1F812 1F811 1F813 1F814 1F816 1F815
  1F817 1F818 1F81A 1F819 1F81B 1F81C 1F81E 1F81D 1F81F 1F800 1F802 1F801 1F803 1F804 1F806 1F805
  1F807 1F808 1F80A 1F809 1F80B 1F820 1F822 1F824 1F826 1F828 1F82A 1F82C 1F89C 1F89D 1F89E 1F89F
  1F82E 1F830 1F832 1F834 1F836 1F838 1F83A 1F839 1F83B 1F898 1F89A 1F899 1F89B 1F83C 1F83E 1F83D
  1F83F 1F840 1F842 1F841 1F843 1F844 1F846 1F845 1F847 2BA8 2BA9 2BAA 2BAB 2BAC 2BAD 2BAE
  2BAF 1F860 1F862 1F861 1F863 1F864 1F865 1F867 1F866 1F870 1F872 1F871 1F873 1F874 1F875 1F877
  1F876 1F880 1F882 1F881 1F883 1F884 1F885 1F887 1F886 1F890 1F892 1F891 1F893 1F894 1F896 1F895
  1F897`),
  // Only what stands in texts: boxes, ticks, arrows, numbers. The others are little pictures.
  Wingdings: pick(
    '46☞ 4A☺ 4C☹ 6C● 6E■ 6F□ 71❑ 72❒ 75◆ 76❖ 77◆ 81➀ 82➁ 83➂ 84➃ 85➄ 86➅ 87➆ 88➇ 89➈ 8A➉ 8C➊ 8D➋ 8E➌ 8F➍ 90➎ 91➏ 92➐ 93➑ 94➒ 95➓ ' +
      '9E· 9F• A1○ A7▪ A8☐ AB★ D8➢ DF← E0→ E1↑ E2↓ E3↖ E4↗ E5↙ E6↘ E7← E8→ E9↑ EA↓ EF⇦ F0⇨ F1⇧ F2⇩ F3⇔ F4⇕ FB✗ FC✓ FD☒ FE☑',
  ),
  'Wingdings 2': pick(
    '4F✗ 50✓ 51☒ 52☑ 53☒ 54☒ 6A① 6B② 6C③ 6D④ 6E⑤ 6F⑥ 70⑦ 71⑧ 72⑨ 73⑩ 75❶ 76❷ 77❸ 78❹ 79❺ 7A❻ 7B❼ 7C❽ 7D❾ 7E❿ 97• 98● 99○ A0▪ A2■ A3☐',
  ),
};

function pick(symbols: string): string[] {
  const table = Array<string>(256).fill('?').fill(' ', 32, 33);
  for (const [, code, character] of symbols.matchAll(/(..)(\S) ?/gu)) table[parseInt(code!, 16)] = character!;
  return table;
}

function readTable(rows: string): string[] {
  const characters = rows
    .trim()
    .split(/\s+/)
    .map((code) => (code === '?' ? '?' : code === '-' ? '' : String.fromCodePoint(parseInt(code, 16))));
  return [...Array<string>(32).fill('?'), ...characters];
}

/** Word adds F000 (hexadecimal) to the codes of symbol fonts; lower ones are characters of their own. */
export function readSymbol(code: number, font: string | null): string {
  if (code <= 0xf000) return code > 0 ? String.fromCodePoint(code) : '';
  const table = tables[font ?? ''];
  return table ? (table[code - 0xf000] ?? '') : '?';
}
