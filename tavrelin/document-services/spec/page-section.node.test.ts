/*
 * Checks how `PageSection` groups neighbouring sections into pages.
 */
import { expect, test } from 'vitest';
import { PageSection } from './page-section.ts';

const portrait = { options: {} };
const landscape = { options: { isLandscape: true } };
const broken = { options: { pageBreakBefore: true } };

test('a page break and another orientation begin new pages', () => {
  const pages = PageSection.fromSections([portrait, portrait, landscape, portrait, broken]);
  // The last two are both portrait: the page break before the fifth keeps them apart.
  expect(pages.map(({ sections, isLandscape }) => [sections.length, isLandscape])).toEqual([
    [2, false],
    [1, true],
    [1, false],
    [1, false],
  ]);
  expect(PageSection.fromSections([])).toEqual([]);
});
