/** How a Word field writes its value: as a date, and in which letters. */
import dayjs from 'dayjs';
import { ooxmlLibraryConfig } from '../package/library-config.ts';

/** Switches at the end of an instruction. */
export interface FieldFormat {
  readonly text: string | undefined;
  /** Date picture, such as "MMMM D, YYYY". */
  readonly date: string | undefined;
}

/** The date comes first, whatever the order of the switches. */
export function formatFieldValue(value: string, { text, date }: FieldFormat): string {
  if (!value) return '';
  let result = value;
  if (date !== undefined) {
    const formatted = formatDate(value, date) ?? formatDate(value.replace(/\s/g, ''), date);
    if (formatted === undefined) ooxmlLibraryConfig.logger(`Unable to parse/format date: ${value}`);
    else result = formatted;
  }
  if (text === undefined) return result;
  const words = result.split(/\s/);
  const capitalise = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);
  const writers: Readonly<Record<string, () => string[]>> = {
    lower: () => words.map((word) => word.toLowerCase()),
    upper: () => words.map((word) => word.toUpperCase()),
    caps: () => words.map((word) => capitalise(word.toLowerCase())),
    firstcap: () => words.map((word, index) => (index === 0 ? capitalise(word.toLowerCase()) : word.toLowerCase())),
  };
  const name = text.toLowerCase();
  return (Object.hasOwn(writers, name) ? writers[name]!() : words).join(' ');
}

/** ISO 8601 with or without its hyphens, "2024/03/05", "3/5/2024" or with the month's name: the browser would read a date into any text that ends in a number. */
const DATE =
  /^\s*(?:\d{4}-\d\d?(?:-\d\d?)?(?:T.*)?|\d{4}\/\d\d?\/\d\d?|(?:19|20)\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])|\d\d?\/\d\d?\/\d{4}.*|(?:\d\d?\s*)?(?:jan|feb|mar|apr|may|june?|july?|aug|sep|oct|nov|dec)[a-z]*\.?\s*(?:\d\d?,?\s*)?\d{4}.*)\s*$/i;

/** Undefined for a text that is no date. A date without a time is local. */
export function formatDate(value: string, picture: string): string | undefined {
  const date = DATE.test(value) ? dayjs(value) : undefined;
  return date?.isValid() ? date.format(picture) : undefined;
}
