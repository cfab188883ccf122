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

/** "24 999 101.9" for "EP24999101", as letters print it. A number that is no European one stays as it is. */
export function printEpApplicationNumber(number: string): string {
  let digits: string;
  try {
    digits = normalizeEpApplicationNumber(number).slice(2);
  } catch {
    return number;
  }
  const [, printed] = /\.(\d)(?:\s*-\s*\d{4})?$/.exec(number) ?? [];
  return `${digits.slice(0, 2)} ${digits.slice(2, 5)} ${digits.slice(5)}.${printed ?? checkDigitOf(digits)}`;
}

/** Every second digit counts twice, and of "18" the digits are added. */
function checkDigitOf(digits: string): number {
  const sum = [...digits]
    .flatMap((digit, index) => [...String(Number(digit) * (1 + (index % 2)))])
    .reduce((total, digit) => total + Number(digit), 0);
  return (10 - (sum % 10)) % 10;
}
