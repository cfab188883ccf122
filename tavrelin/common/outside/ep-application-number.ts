/** "EP" and eight digits, as the European register names applications. Publication and PCT numbers are refused. */
export function normalizeEpApplicationNumber(input: string): string {
  if (!/^(EP|\d)/.test(input)) throw new Error(`Invalid EP application number: ${input}`);
  const digits = input
    .replaceAll(/\s/g, '')
    .replace(/(?<=\.\d)-\d{4}$/, '') // the division, as letters print it
    .replace(/\.\d$/, '') // check digit
    .replace(/[A-Z]\d$/, '') // kind code
    .replaceAll(/\D/g, '');
  const [, year, number] = /^(?:19|20)(\d\d)0?(\d{6})$/.exec(digits) ?? /^(\d\d)(\d{6})$/.exec(digits) ?? [];
  if (!year) throw new Error(`Invalid EP application number format: ${digits}. Expected format: EPXXXXXXXX`);
  return `EP${year}${number}`;
}
