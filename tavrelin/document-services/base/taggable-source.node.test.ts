import { expect, test } from 'vitest';
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { RGroupTaggables, TaggableSource, TermTaggables } from './taggable-source.ts';

test('an object is never offered for its own text', () => {
  const taggable = (tagType: TagType, tagValue: string) => ({ tagType, tagValue }) as Taggable;
  const [term, r1, r2] = [taggable('term', 'a'), taggable('r-group', 'r1'), taggable('r-group', 'r2')];
  const tagging = { tagRenderings: [term!, r1!, r2!] };
  const source = new RGroupTaggables(tagging, r1);
  expect([source.taggables, new RGroupTaggables(tagging).taggables]).toEqual([[r2], [r1, r2]]);
  expect(source.taggables).toBe(source.taggables);
  expect(new TaggableSource(tagging, ['term', 'claim']).taggables).toEqual([term]);
  const edited = { tagValue: 'a', defaultRendering: term! };
  expect([new TermTaggables(tagging, edited).taggables, new TermTaggables(tagging, edited, true).taggables]).toEqual([[], [term]]);
});
