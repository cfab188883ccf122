import { readFileSync } from 'node:fs';
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { getResponseDates } from './response-dates.ts';

const rows = readFileSync(new URL('./fixtures/response-dates.tsv', import.meta.url), 'utf8')
  .trim()
  .split('\n')
  .slice(1);

test.each(rows.map((row) => row.split('\t')))(
  'an action of %s with %s months ends on %s, at the latest on %s: %s',
  (date, months, end, latest) => {
    const { sspDate, dropDeadDate } = getResponseDates(date!, Number(months));
    expect([sspDate, dropDeadDate].map((each) => dayjs(each).format('MM/DD/YYYY'))).toEqual([end, latest]);
  },
);

test.each([
  ['', 3],
  ['03/14/2024', 0],
  ['2024-03-14', 3],
  ['02/30/2024', 3],
  ['14/03/2024', 3],
])('there is no deadline for "%s" and %i months', (date, months) => expect(getResponseDates(date, months)).toEqual({}));
