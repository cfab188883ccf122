import { afterEach, beforeEach, expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { environment } from '../../common/environment.ts';
import { SeveralWindows } from './testing/several-windows.ts';

setupPage();
const { writeDataTimeout } = environment;
beforeEach(() => void Object.assign(environment, { writeDataTimeout: 8 }));
afterEach(() => void Object.assign(environment, { writeDataTimeout }));

const tag = (type: string, value: string, text: string) =>
  `<span data-role="tag" data-type="${type}" data-value="${value}" data-rendering="default">${text}</span>`;

test('how figures and parts are written is set in one window and shows in every other', async () => {
  const windows = await SeveralWindows.open(2, () => 0);
  const [here, there] = windows.sessions.map(({ services }) => services);
  const textIn = ({ spec }: NonNullable<typeof here>) => spec.dynamicSections.find(({ proxyType }) => !proxyType)!.fields[0]!.domContainer;
  const textThere = async () => {
    await windows.settled();
    return textIn(there!).html.replaceAll(/<(?!\/?strong)[^>]*>/g, '');
  };
  await windows.goTo(0, () => {
    const { drawings, parts } = here!;
    const [first, second] = [drawings.addSheet(), drawings.addSheet()].map(({ figures }) => figures[0]!.id);
    const part = parts.seriesList[0]!.createPart();
    part.name = 'lever';
    const figures = `${tag('figure', first!, 'FIG. 1')} and ${tag('figure', `${first},${second}`, 'FIGS. 1-2')}`;
    textIn(here!).html = `<p>See ${figures} with a ${tag('drawingObject', part.id, `lever ${part.fullNumber}`)}.</p>`;
  });
  const before = await textThere();
  expect(before).toMatch(/^See FIG\. 1 and FIGS\. 1-2 with a lever \d+\.$/);
  await windows.goTo(0, () => {
    const { drawings, caseData } = here!;
    drawings.figureTagSettings = { ...drawings.figureTagSettings, prefix: 'Fig.', rangeConnector: 'to' };
    caseData.partNumberRenderingStyle = { bold: true };
  });
  expect(await textThere()).toBe(
    before
      .replace('FIG.', 'Fig.')
      .replace('1-2', '1 to 2')
      .replace(/(\d+)\.$/, '<strong>$1</strong>.'),
  );
});
