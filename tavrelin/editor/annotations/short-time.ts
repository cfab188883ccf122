/** "14:32" today, "Tue 14:32" this week, "3 Mar 2026" before that. */
const DAY_MS = 86_400_000;
const time = new Intl.DateTimeFormat('en', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
const weekday = new Intl.DateTimeFormat('en', { weekday: 'short' });
const day = new Intl.DateTimeFormat('en-GB', { day: 'numeric', month: 'short', year: 'numeric' });

export function shortTime(date: Date, now = new Date()): string {
  if (date.toDateString() === now.toDateString()) return time.format(date);
  const age = now.getTime() - date.getTime();
  // On Tuesday at 14:00 the weekday form reaches back to the Wednesday before, just after 14:00.
  // Older dates, and future days with their negative age, get the full date.
  return age >= 0 && age < 6 * DAY_MS ? `${weekday.format(date)} ${time.format(date)}` : day.format(date);
}
