/** When a response to a US office action is due. A period that ends on a weekend or a federal holiday ends on the next business day. */
import dayjs, { type Dayjs } from 'dayjs';
import type { ResponseDates } from './bibliographic-data.ts';

/** By law, no period is longer. */
const LONGEST_PERIOD = 6;

/** The date is MM/DD/YYYY. Nothing without a date, or for any period but one to three months: a wrong deadline is worse than none. */
export function getResponseDates(notificationDate: string, sspMonths: number): ResponseDates {
  const start = readUsDate(notificationDate);
  if (!start || ![1, 2, 3].includes(sspMonths)) return {};
  return { sspDate: nextBusinessDay(start.add(sspMonths, 'month')), dropDeadDate: nextBusinessDay(start.add(LONGEST_PERIOD, 'month')) };
}

/** MM/DD/YYYY, or as people type it: "3/5/2024". Only days that there are. */
export function readUsDate(text: string): Dayjs | undefined {
  const [, month, day, year] = /^(\d\d?)\/(\d\d?)\/(\d{4})$/.exec(text)?.map(Number) ?? [];
  const date = dayjs(new Date(year!, month! - 1, day));
  return date.date() === day && date.month() === month! - 1 ? date : undefined;
}

/** MM/DD/YYYY, as packages keep their dates; empty for none. */
export const yearMonthDay = (date: Date | undefined): string => (date ? dayjs(date).format('MM/DD/YYYY') : '');

function nextBusinessDay(date: Dayjs): Date {
  let day = date;
  while (!isFederalBusinessDay(day)) day = day.add(1, 'day');
  return day.toDate();
}

const [SUNDAY, MONDAY, THURSDAY, FRIDAY, SATURDAY] = [0, 1, 4, 5, 6];

/** Holidays on a weekend are kept on the Friday before or the Monday after. */
export function isFederalBusinessDay(date: Dayjs): boolean {
  const weekday = date.day();
  if (weekday === SATURDAY || weekday === SUNDAY || isHoliday(date)) return false;
  if (weekday === MONDAY && isFixedHoliday(date.subtract(1, 'day'))) return false;
  return !(weekday === FRIDAY && isFixedHoliday(date.add(1, 'day')));
}

function isFixedHoliday(date: Dayjs): boolean {
  const day = date.format('M/D');
  return ['1/1', '7/4', '11/11', '12/25'].includes(day) || (day === '6/19' && date.year() >= 2021);
}

function isHoliday(date: Dayjs): boolean {
  const [month, day, weekday] = [date.month() + 1, date.date(), date.day()];
  const isNth = (wantedMonth: number, wantedWeekday: number, nth: number) =>
    month === wantedMonth && weekday === wantedWeekday && Math.ceil(day / 7) === nth;
  const isInauguration = month === 1 && (date.year() - 1937) % 4 === 0 && (day === 20 || (day === 21 && weekday === MONDAY));
  const isMemorialDay = month === 5 && weekday === MONDAY && day > 24;
  const isOther = isNth(1, MONDAY!, 3) || isNth(2, MONDAY!, 3) || isNth(9, MONDAY!, 1) || isNth(10, MONDAY!, 2) || isNth(11, THURSDAY!, 4);
  return isFixedHoliday(date) || isInauguration || isMemorialDay || isOther;
}
