/** A US office action with the claims that it rejects, as a Word file and as a scan. Everyone and everything in it is invented. */
import { escapeXml, officeFile } from './office-file.ts';

export const application = {
  number: '17412386',
  title: 'Fluid coupling with wear indicator',
  artUnit: '3753',
  examiner: 'TELLER, JORDAN A',
};

const text = [
  'DETAILED ACTION',
  'Claim Objections',
  'Claim 4 is objected to because of the following informalities: in line 2, "the the poppet" should read "the poppet". Appropriate correction is required.',
  'Claim Rejections - 35 USC § 102',
  'Claims 1-3 are rejected under 35 U.S.C. 102(a)(1) as being anticipated by Alder et al. (US 2019/0123456 A1).',
  'Regarding claim 1, Alder discloses a fluid coupling comprising a valve body 12 that defines a flow path (paragraph [0021]), a poppet 20 received in the valve body (paragraphs [0023]-[0025]), and a wear indicator 31 that changes its position when the poppet is worn (Fig. 4; ¶ 0031).',
  'Claim Rejections - 35 USC § 103',
  'Claim 4 is rejected under 35 U.S.C. 103 as being unpatentable over Alder et al. (US 2019/0123456 A1) in view of Birch (US 10,234,567 B2).',
  'Regarding claim 4, Alder does not disclose that the poppet is made of a ceramic. Birch teaches a ceramic poppet (col. 4, lines 10-22).',
  'Allowable Subject Matter',
  'Claim 5 is objected to as being dependent upon a rejected base claim, but would be allowable if rewritten in independent form including all of the limitations of the base claim and any intervening claims.',
  '/JORDAN A TELLER/ Examiner, Art Unit 3753',
];

const claims = [
  '1. (Original) A fluid coupling, comprising: a valve body that defines a flow path; a poppet received in the valve body; and a wear indicator that changes its position when the poppet is worn.',
  '2. (Original) The fluid coupling of claim 1, wherein the poppet is hollow.',
  '3. (Original) The fluid coupling of claim 1, further comprising a spring.',
  '4. (Original) The fluid coupling of claim 3, wherein the poppet is made of a ceramic.',
  '5. (Original) The fluid coupling of claim 4, wherein the wear indicator is visible through a window of the valve body.',
];

/** As the patent office writes them into the file. */
const properties = {
  FormattedApplicationNumber: '17/412,386',
  ApplicantName: 'Lena Hartwell',
  HeaderArtUnit: application.artUnit,
  ApplicationDate: '08/27/2021',
  LastModifiedServerDate: String(Date.UTC(2024, 2, 12)),
  InventionTitle: application.title,
  Name: 'Non-Final Rejection',
};

const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const type = 'application/vnd.openxmlformats-officedocument';

export function letterFile(paragraphs: readonly string[], properties: Readonly<Record<string, string>> = {}): Uint8Array {
  const body = paragraphs.map((each) => `<w:p><w:r><w:t>${escapeXml(each)}</w:t></w:r></w:p>`).join('');
  const values = Object.entries(properties).map(
    ([name, value]) => `<property name="${name}"><value>${escapeXml(value)}</value></property>`,
  );
  return officeFile(
    'word/document.xml',
    { 'word/document.xml': `${type}.wordprocessingml.document.main+xml`, 'docProps/custom.xml': `${type}.custom-properties+xml` },
    {
      'word/document.xml': `<w:document xmlns:w="${WORD}"><w:body>${body}</w:body></w:document>`,
      'docProps/custom.xml': `<Properties>${values.join('')}</Properties>`,
    },
  );
}

export const officeActionFile = (): Uint8Array => letterFile(text, properties);
export const claimsFile = (): Uint8Array => letterFile(claims);

/** Inches from the left and the top of the page. */
type PlacedText = readonly [left: number, top: number, text: string];

const cover: readonly PlacedText[] = [
  [0.93, 1.94, '17/412,386'],
  [2.19, 1.94, '08/27/2021'],
  [4.01, 1.94, 'Lena Hartwell'],
  [5.81, 1.94, 'MO-1042-US'],
  [7.29, 1.94, '4417'],
  [6.29, 2.48, application.examiner],
  [6.04, 3.05, application.artUnit],
  [5.89, 3.6, '03/14/2024'],
  [0.55, 10.35, 'PTOL-90A (Rev. 04/07)'],
];
const summary: readonly PlacedText[] = [
  [5.33, 1.56, '3'],
  [0.78, 4.53, '5) Claim(s) 1-5 is/are pending in the application.'],
  [0.78, 5.2, '7) Claim(s) 1-4 is/are rejected.'],
  [0.41, 10.42, 'PTOL-326 (Rev. 11-13)'],
];
const SHORTEST_LINE = 75;

/** As text recognition reads it: two forms, and the text line by line. */
export function scannedOfficeAction(letter: readonly string[] = text): string {
  let top = 1;
  const body = letter.map((paragraph) => {
    const lines = paragraph.match(new RegExp(`.{1,${SHORTEST_LINE}}\\S*(?:\\s|$)`, 'g'))!;
    return lines.map((line, index): PlacedText => [index ? 1 : 1.5, (top += 0.3), line.trim()]);
  });
  const pages = [cover.map((field) => [field]), summary.map((field) => [field]), body];
  const page = (paragraphs: readonly (readonly PlacedText[])[]) =>
    `<page resolution="100" width="850" height="1100">${paragraphs.map((lines) => `<par>${lines.map(lineXml).join('')}</par>`).join('')}</page>`;
  return `<document>${pages.map(page).join('')}</document>`;
}

function lineXml([left, top, line]: PlacedText): string {
  const [x, y] = [left * 100, top * 100];
  const letters = [...line].map(
    (letter, index) =>
      `<charParams l="${x + index * 6.5}" t="${y}" r="${x + index * 6.5 + 5}" charConfidence="95">${escapeXml(letter)}</charParams>`,
  );
  return `<line l="${x}" t="${y}" r="${x + line.length * 6.5}" b="${y + 15}" baseline="${y + 13}">${letters.join('')}</line>`;
}
