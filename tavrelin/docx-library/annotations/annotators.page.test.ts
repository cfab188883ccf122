import { expect, test } from 'vitest';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { CommentsAnnotator } from './comments-annotator.ts';
import { findComment } from './comment-index.ts';
import { makeIdIterator } from '../id-iterator.ts';
import { PropertyChangeAnnotator } from './property-change-annotator.ts';
import { makeTextRun } from '../run-text.ts';
import { w } from '../dom/selector-makers.ts';
import { findFaults, readWithOffice } from '../testing/check-docx.ts';
import { fixtureNames, loadFixture, makeDocx, openDocx, p, r } from '../testing/make-docx.ts';
import { TrackChangesAnnotator } from './track-changes-annotator.ts';

const untouched = /^(?!\[Content_Types\]|word\/(document|comments\w*|people|_rels\/document\.xml)\.)/;

test.each(fixtureNames)(
  '%s: a comment with a reply and tracked changes, as Word and LibreOffice read them',
  async (name) => {
    const bytes = await loadFixture(name);
    const opened = await openDocx(bytes);
    const { docx } = opened;
    const before = docx.text();
    const idIterator = makeIdIterator();
    const comments = new CommentsAnnotator(docx, { idIterator, author: 'Ann "A"' });
    const changes = new TrackChangesAnnotator(docx, { idIterator, author: 'Bob' });
    const [first, second] = docx.getVisibleRuns().filter((run) => run.localName === 'r' && docx.getTextOfRuns([run]).trim());
    const removed = docx.getTextOfRuns([second!]);
    const id = comments.annotateElements(first!, first!, 'Is this right?');
    const answer = comments.appendComment('Yes, it is.', undefined, id);
    first!.before(comments.makeCommentStart(answer));
    first!.after(...comments.makeCommentEnd(answer));
    changes.replaceElement(second!, makeTextRun('inserted \x0btext'));
    opened.updateZip();
    const written = await opened.generateAsync();
    expect(await findFaults(written)).toEqual([]);

    const again = (await openDocx(written)).docx;
    expect(again.text()).toBe(before.replace(removed, 'inserted text'));
    expect(findComment(again, String(answer))).toMatchObject({ parentId: String(id), utcDate: expect.stringMatching(/^\d{4}-.*\dZ$/) });
    const archives = await Promise.all([ZipArchive.open(bytes), ZipArchive.open(written)]);
    const [old, now] = await Promise.all(
      archives.map((zip) => Promise.all(zip.entries.filter(({ path }) => untouched.test(path)).map((entry) => entry.text()))),
    );
    expect(now).toEqual(old);

    const office = await readWithOffice(written);
    if (!office) return; // not installed here
    expect(office.comments).toEqual(expect.arrayContaining(['Is this right?', 'Yes, it is.']));
    expect(office.changes).toEqual(expect.arrayContaining(['deletion by Bob', 'insertion by Bob']));
    expect(office.text).toContain('inserted text');
  },
  60_000,
);

test('dates are local in the document, and true beside it', () => {
  const docx = makeDocx(p('x'));
  const annotator = new CommentsAnnotator(docx, { timezoneOffset: 300 });
  const date = new Date('2024-03-05T17:04:09.123Z');
  expect(annotator.newAnnotationAttrs(date)).toMatchObject({ date: '2024-03-05T12:04:09Z', utcDate: '2024-03-05T17:04:09Z' });
  const silent = new CommentsAnnotator(docx, { setDate: false });
  silent.appendComment('x');
  expect([docx.wComments.firstElementChild!.hasAttribute('w:date'), docx.wCommentsIds.childElementCount]).toEqual([false, 0]);
});

test('one author changes a text once', () => {
  const docx = makeDocx(p(r('a ') + r('b')));
  const idIterator = makeIdIterator();
  const [ann, bob] = ['Ann', 'Bob'].map((author) => new TrackChangesAnnotator(docx, { idIterator, author }));
  const [a, b] = docx.getRuns(docx.body);
  const insertion = ann!.trackInsertion([a!, b!]);
  expect(ann!.trackInsertion(docx.getRuns(insertion)[0]!)).toBe(insertion);
  const nested = bob!.trackDeletion(docx.getRuns(insertion)[1]!);
  expect([nested.parentElement, nested.querySelector(w`delText`)!.textContent]).toEqual([insertion, 'b']);
  ann!.replaceElement(docx.getRuns(insertion)[0]!, makeTextRun('c'));
  expect([docx.text(), docx.wDocument.querySelectorAll(w`del`).length]).toEqual(['c', 1]);
  bob!.append(nested, makeTextRun('d'));
  expect(nested.textContent).toBe('bd');
  expect(() => bob!.append(insertion)).toThrow('Cannot append to unknown change element');
  expect(() => bob!.makeAnnotation('p')).toThrow('Unknown annotation tag p');
});

test('the former format is recorded once', () => {
  const docx = makeDocx(p(r('a', '<w:u w:val="single"/>')));
  const properties = docx.wDocument.querySelector(w`rPr`)!;
  const annotator = new PropertyChangeAnnotator(docx);
  annotator.trackChangesTo(properties);
  annotator.trackChangesTo(properties);
  expect(Array.from(properties.querySelectorAll('*'), ({ localName }) => localName)).toEqual(['u', 'rPrChange', 'rPr', 'u']);
});
