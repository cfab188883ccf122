import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { findFaults } from '../../docx-library/testing/check-docx.ts';
import { makePackage, openDocx, p, part, r } from '../../docx-library/testing/make-docx.ts';
import { continueNumberingStart } from '../../editor/list-numbering.ts';
import { importClaimsFromDocx } from '../claims-import.ts';
import { loadTemplate, openPackage, type OpenPackage } from '../testing/open-package.ts';
import firmTemplate from './fixtures/firm-template.docx?url';
import { generateResponse } from './generate-response.ts';
import { generateResponseSections, loadResponseSections, type TextResponseSection } from './response-sections.ts';

setupPage();

const claims = ['A coupling, comprising:|a body; and|a poppet.', 'The coupling of {1}.'];
const titles = ({ services }: OpenPackage) =>
  services.spec.dynamicSections.map(({ title, options }) => `${options.pageBreakBefore ? '| ' : ''}${title}`);

async function respond(responsePackage: OpenPackage) {
  const archive = await generateResponse(responsePackage);
  const bytes = await archive.generateAsync();
  const { docx } = await openDocx(bytes);
  return {
    bytes,
    lines: docx
      .getParagraphs()
      .map((paragraph) => docx.text(paragraph).trim())
      .filter(Boolean),
  };
}

test('the template becomes sections, and the edited sections go back between letterhead and signature', async () => {
  const responsePackage = await openPackage('01', claims, await loadTemplate('template-1'));
  await loadResponseSections(responsePackage);
  expect(titles(responsePackage)).toEqual([
    'Introduction',
    '| Specification amendments',
    '| Abstract amendments',
    '| Claims amendments',
    'Claims',
    '| Drawings amendments',
    '| Remarks',
    'Examiner interview',
    'Issues Raised in the Office Action',
    'Drawings - issue',
    'Claims - claim 4',
    '§102 - claims 1–3 and 7',
    '§103 - claims 4–6 and 8',
    'Allowable Subject Matter - claims 9–10',
    'Conclusion',
  ]);
  const { spec } = responsePackage.services;
  const [introduction, specification, abstract] = spec.inlineSections;
  for (const section of [specification!, abstract!]) spec.deleteSection(section);
  introduction!.html = '<p>We reply.</p>';
  const { bytes, lines } = await respond(responsePackage);
  expect(await findFaults(bytes)).toEqual([]);
  expect(lines.slice(lines.indexOf('P.O. Box 1450, Alexandria, VA 22313-1450') + 1).slice(0, 4)).toEqual([
    'We reply.',
    'AMENDMENTS TO THE CLAIMS',
    'This listing of claims will replace all prior versions, and listings, of claims in the application:',
    '1.\t(original) A coupling, comprising:',
  ]);
  expect(lines.slice(-7, -5)).toEqual(['Respectfully submitted,', 'Date: [date]']);
});

test('a template that LibreOffice wrote keeps its letterhead, lists and tables', async () => {
  const responsePackage = await openPackage('01', claims, new Uint8Array(await (await fetch(firmTemplate)).arrayBuffer()));
  await loadResponseSections(responsePackage);
  expect(titles(responsePackage)).toEqual([
    'Introduction',
    'Claims amendments',
    'Claims',
    'Remarks',
    'The objections and rejections are answered in turn.',
    '§103 - claims 4–6 and 8',
    'Drawings - issue',
    'Claims - claim 4',
    '§102 - claims 1–3 and 7',
    'Allowable Subject Matter - claims 9–10',
    'Conclusion',
  ]);
  const { bytes, lines } = await respond(responsePackage);
  expect((await findFaults(bytes)).filter((fault) => !fault.includes('numbering.xml'))).toEqual([]); // its own lists are in disorder
  expect(lines.slice(0, 2)).toEqual(['IN THE UNITED STATES PATENT AND TRADEMARK OFFICE', 'Applicant: Lena Hartwell']);
  expect(lines.slice(-8)).toEqual([
    'Applicant requests allowance.',
    'Enclosures:',
    '(a)\tReplacement sheets',
    '(b)\tFee transmittal',
    'Respectfully submitted,',
    'Ada N. Marsh, Reg. No. 98,417',
    'Date: ____________',
    'Signature: ____________',
  ]);
});

test('a response can be read as the claims of the next one', async () => {
  const responsePackage = await openPackage('01', claims, new Uint8Array(await (await fetch(firmTemplate)).arrayBuffer()));
  const { services } = responsePackage;
  const [underlined, struck] = ['<w:u w:val="single"/>', '<w:strike/>'];
  const amended = [
    p('What is claimed is:'),
    p(r('1. (Currently Amended) A lid ') + r('of glass', struck) + r('of steel', underlined) + r('.')),
    p('2 and 3. (Canceled)'),
    p(r('4. (Currently Amended) The lid of claim [[2]]') + r('1, being round', underlined) + r('.')),
    p('5. (New) The lid of claim 4.'),
  ];
  const read = async (file: Uint8Array) => {
    await importClaimsFromDocx(new Blob([file as BlobPart]), services, { isChemDrawJsEnabled: false });
    return services.claims.claims.map(({ number, amendingState, html }) => {
      const marks = { 'start insertion': '[+ ', 'end insertion': ' +]', 'start deletion': '[- ', 'end deletion': ' -]' };
      const text = html
        .replace(/<suggestion-(\w+) name="(\w+)[^>]*>/g, (_, end, type) => marks[`${end} ${type}` as keyof typeof marks])
        .replace(/<[^>]*>/g, '')
        .replaceAll(' +][+ ', '');
      return `${number} ${amendingState.displayStatus}: ${text}`;
    });
  };
  const first = await read(await makePackage(amended.join('')));
  expect(first[3]).toBe('4 currently amended: The lid of [- claim 2 -][+ claim 1, being round +].');
  await loadResponseSections(responsePackage);
  expect(await read((await respond(responsePackage)).bytes)).toEqual(first);
});

test('a response that only amends claims has nothing else', async () => {
  const responsePackage = await openPackage('01', claims, await loadTemplate('template-1'), { isClaimsOnly: true });
  await loadResponseSections(responsePackage);
  expect(titles(responsePackage)).toEqual(['| Claims amendments', 'Claims']);
  const { bytes, lines } = await respond(responsePackage);
  expect(lines[0]).toBe('AMENDMENTS TO THE CLAIMS');
  expect((await openDocx(bytes)).docx.wDefaultHeader.textContent).toContain('17/412,386');
});

const mark = (id: number, name: string, content: string) =>
  `<w:bookmarkStart w:id="${id}" w:name="${name}"/>${content}<w:bookmarkEnd w:id="${id}"/>`;

const sign = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/** Fields stand between braces, also one within the other. */
const withFields = (text: string) =>
  text
    .split(/([{}])/)
    .map((piece) => (piece === '{' ? sign('begin') : piece === '}' ? sign('end') : `<w:r><w:instrText>${piece}</w:instrText></w:r>`))
    .join('');

test('what a response says of its claims follows them, until somebody writes over it', async () => {
  const body = [
    `Pending: ${withFields('{MERGEFIELD pendingClaims}')}`,
    withFields(
      '{IF {MERGEFIELD numPendingClaims} &gt; 1 "They are {MERGEFIELD pendingClaims \\* upper}" "It is {MERGEFIELD pendingClaims}"}',
    ),
    withFields('{IF numWithdrawnClaims &gt; 0 "Claims {MERGEFIELD withdrawnClaims} are withdrawn."}'),
    withFields('{MERGEFIELD statusSummary}'),
  ].map((line) => p(line.startsWith('<') ? line : r(line.slice(0, 9)) + line.slice(9)));
  const responsePackage = await openPackage(
    '01',
    ['A lid.', 'A pot.', 'A pan.'],
    await makePackage(mark(1, 'flexSection_a', body.join(''))),
  );
  await loadResponseSections(responsePackage);
  const { claims, spec } = responsePackage.services;
  const lines = () =>
    spec.inlineSections[0]!.html.split('</p>')
      .map((line) => line.replace(/<[^>]*>/g, '').trim())
      .filter(Boolean);
  expect(lines()).toEqual(['Pending: 1–3', 'They are 1–3', '\u2060', 'Claims 1–3 are pending.']);
  const [first, second, third] = claims.claims;
  first!.amendingState.cancel();
  second!.amendingState.cancel();
  third!.amendingState.withdraw();
  const gone = 'Claims 1–2 are canceled. Claim 3 is withdrawn.';
  await expect.poll(lines).toEqual(['Pending: 3', 'It is 3', 'Claims 3 are withdrawn.', `${gone} Claim 3 is pending.`]);
  first!.amendingState.uncancel();
  const { model } = await first!.body.wake();
  model.change((writer) =>
    model.insertContent(writer.createText('steel '), model.createPositionFromPath(model.document.getRoot()!, [0, 2])),
  );
  await expect.poll(() => lines().at(-1)).toContain('Claim 1 is currently amended.');

  const { model: written } = await spec.inlineSections[0]!.fields[0]!.text.wake();
  written.change((writer) =>
    written.insertContent(writer.createText('my '), written.createPositionFromPath(written.document.getRoot()!, [3, 2])),
  );
  const own = lines().at(-1);
  second!.amendingState.uncancel();
  await expect.poll(() => lines()[0]).toBe('Pending: 1–3');
  expect(lines().at(-1)).toBe(own);
});

test('passages with tables, headings, links and content controls', async () => {
  const control = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const table = `<w:tbl><w:tr><w:tc>${p('Claim')}</w:tc><w:tc>${p('Status')}</w:tc></w:tr></w:tbl>`;
  const template = await makePackage(
    mark(
      1,
      'flexSection_summary_of_interview',
      p('Summary', '<w:pStyle w:val="KelvoHeading2"/>') + table + control(p(r('En') + control(r('d')))),
    ) + mark(2, 'flexSection_', p('x')),
  );
  const sections = await generateResponseSections(template, {}, []);
  expect(sections.map((section) => ('html' in section ? [section.title, section.html] : []))).toEqual([
    [
      'Summary of interview',
      '<h3>Summary</h3><table><tbody><tr><td><p>Claim</p></td><td><p>Status</p></td></tr></tbody></table><p>End</p>',
    ],
    ['Section', '<p>x</p>'],
  ]);
});

test('lists in a passage go on counting', async () => {
  const level = (ilvl: number, format: string, text: string) =>
    `<w:lvl w:ilvl="${ilvl}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const lists = `<w:abstractNum w:abstractNumId="0">${level(0, 'upperRoman', '%1.')}${level(1, 'bullet', '•')}${level(2, 'decimal', '%1.%3')}</w:abstractNum>`;
  const numbering = part('w:numbering', `${lists}<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`);
  const item = (text: string, ilvl = 0) => p(text, `<w:numPr><w:ilvl w:val="${ilvl}"/><w:numId w:val="1"/></w:numPr>`);
  const body = mark(
    1,
    'flexSection_remarks',
    item('one') + item('detail', 1) + item('two') + p('between') + item('three') + item('part', 2),
  );
  const [section] = await generateResponseSections(await makePackage(body, { 'word/numbering.xml': numbering }), {}, []);
  expect((section as TextResponseSection).html.replaceAll(' style="list-style-type: upper-roman;"', ' I')).toBe(
    `<ol I><li>one<ul><li>detail</li></ul></li><li>two</li></ol><p>between</p><ol start="${continueNumberingStart}" I><li>three</li></ol><p>III.1 part</p>`,
  );
});

test('a template whose issues have no passage for others is refused', async () => {
  const template = await makePackage(mark(1, 'issueSection_remarks', mark(2, 'issueSection_remarks_103', p('x')) + p('y')));
  await expect(generateResponseSections(template, {}, [])).rejects.toThrow('No unknown issues bookmark found');
});
