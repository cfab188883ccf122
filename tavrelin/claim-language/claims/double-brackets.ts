/** Short deletions in amended claims are written in double brackets: "a [[big ]]widget". */
export const doubleBracketPattern = /(?<!\[)\[\[[^\]]{0,10}\]\](?!\])/;
const everyPattern = new RegExp(doubleBracketPattern, 'g');

export const isDoubleBracketed = (text: string): boolean => doubleBracketPattern.exec(text)?.[0] === text;
export const unwrapDoubleBrackets = (text: string): string => text.replace(everyPattern, (deletion) => deletion.slice(2, -2));
