import { expect, test } from 'vitest';
import { noFeatures } from '../../../lib/service-interfaces/feature-flags.ts';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { FigureFormats, SpecVariants } from './export-selection.ts';
import { SpecExporter } from './spec-exporter.ts';

setupPage();

type Form = 'full' | 'fullWithTitlePage' | 'onlyClaims' | 'onlyAbstract' | 'noClaimsNoAbstract';

test.each<[readonly Form[], readonly string[]]>([
  [['full'], ['Specification']],
  [['fullWithTitlePage'], ['Specification']],
  [
    ['full', 'fullWithTitlePage', 'noClaimsNoAbstract'],
    ['Specification', 'Specification-Full', 'Specification-With-Title'],
  ],
  [
    ['fullWithTitlePage', 'noClaimsNoAbstract', 'onlyClaims', 'onlyAbstract'],
    ['Specification', 'Specification-Full', 'Claims', 'Abstract'],
  ],
])('the forms %j are files of their own', async (forms, names) => {
  const { services } = await openDocument();
  services.caseData.docketNumber = '12/345#A';
  const variants = Object.assign(new SpecVariants(false), Object.fromEntries(forms.map((form) => [form, true])));
  const { files, summaries } = await new SpecExporter(services, noFeatures, () => {}).export({ cleanSpec: variants });
  expect(files.map(({ relPath }) => relPath)).toEqual(names.map((name) => `12345A - ${name}-Clean.docx`));
  expect(summaries.every(({ didExport }) => didExport)).toBe(true);
});

test('a file that fails is named, and the others are written', async () => {
  const { services } = await openDocument();
  const sheet = services.drawings.addSheet();
  sheet.getSvg = () => {
    throw new Error('No canvas');
  };
  const exporter = new SpecExporter(services, noFeatures, () => {});
  const figures = Object.assign(new FigureFormats(true), { svg: true });
  const { summaries } = await exporter.export({ cleanSpec: new SpecVariants(true), figures });
  expect(summaries.map(({ description, didExport, warningMessage }) => [description, didExport, warningMessage])).toEqual([
    ['Specification-Clean.docx', true, undefined],
    ['Figures.pdf', false, undefined],
    ['Figures (SVG)', false, 'Some figures could not be exported. Please check sheet 1.'],
  ]);
});
