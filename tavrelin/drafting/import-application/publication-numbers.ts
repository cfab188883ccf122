/** Numbers of publications as people type them: "US 2020/0123456 A1", "us-20200123456-a1", "EP 12 345 678.9". */
import { normalizeEpApplicationNumber } from '../../common/outside/ep-application-number.ts';

export type Office = 'US' | 'EP';

interface Patterns {
  /** What may still become a number. */
  readonly partial: RegExp;
  readonly complete: RegExp;
}
const patterns: Readonly<Record<Office, Patterns>> = {
  US: { partial: /^(US)?\d{0,11}[A-Z]?\d?$/, complete: /^(US)?(\d{6,8}|\d{11})([AB]\d?)?$/ },
  // a publication, or an application with its year in two or four digits and perhaps its check digit
  EP: { partial: /^(EP)?\d{0,11}[A-Z]?\d?(\.\d?)?$/, complete: /^(EP)?(\d{7,8}|(19|20)\d{2}0?\d{6})([AB]\d?)?(\.\d)?$/ },
};

const withoutSeparators = (text: string): string => text.replaceAll(/[\s,/\-–]/g, '').toUpperCase();

export const isPartialNumber = (text: string, office: Office): boolean => patterns[office].partial.test(withoutSeparators(text));
export const isPublicationNumber = (text: string, office: Office): boolean => patterns[office].complete.test(withoutSeparators(text));

/** Its message is for the user. */
export class InvalidEpNumberError extends Error {
  constructor(value: string) {
    super(`“${value}” is not a European publication or application number. Write it as EP1234567 or EP12345678.9.`);
  }
}

/** As the IP-data service knows it: applications as "EP" and eight digits, publications as typed. */
export function parseEpSearchNumber(input: string): string {
  const number = withoutSeparators(input);
  const digits = /^(?:EP)?(\d{7,11})[A-Z]?\d?(\.\d)?$/.exec(number)?.[1];
  if (!digits) throw new InvalidEpNumberError(input);
  if (digits.length < 8) return number;
  try {
    return normalizeEpApplicationNumber(number);
  } catch (error) {
    if (error instanceof Error && error.message.startsWith('Invalid EP application number')) throw new InvalidEpNumberError(input);
    throw error;
  }
}
