import { expect, test } from 'vitest';
import { openDocument } from '../../../document-services/session/testing/open-document.ts';
import { CompoundUsageInfo, RGroupUsageInfo, summarizeTags, TagUsageInfo, TermUsageInfo } from './tag-usage.ts';

const tag = (type: string, value: string, text: string, rendering = 'default') =>
  `<span data-role="tag" data-type="${type}" data-value="${value}" data-rendering="${rendering}">${text}</span>`;
const copy = (name: string, content: string) =>
  `<auto-sync-start name="${name}"></auto-sync-start>${content}<auto-sync-end name="${name}"></auto-sync-end>`;

test('uses are counted in the description, the claims and the names of parts', async () => {
  const { services } = await openDocument({
    'spec/index.json': {
      sections: [
        { featureConfigName: 'description', path: 'spec/a.html', title: '', options: {} },
        { proxyType: 'claims', title: '', options: {}, id: 'claims' },
      ],
    },
    'spec/a.html':
      `<p>${tag('term', 'flow', 'flow path')} and ${tag('drawingObject', 'p', 'valve 12')}, ${tag('compound', 'c', 'salt', 'name')}.</p>` +
      `<p>${copy('term:flow:definition:1', `A flow path ${copy('r-group:r:d2:2', 'is a path')}.`)}</p><p>${copy('r-group:r:d1:3', 'methyl')}</p>`,
    'claims/index.json': { claims: [{ filename: 'c.html' }] },
    'claims/c.html': `<p>A ${tag('term', 'flow', 'flow path')} with a ${tag('term', 'flow', 'flow path')}.</p>`,
    'term/metadata.json': { definitionTemplate: true },
    'term/flow.json': { html: 'flow path', definition: '<p>A way.</p>', plural: 'flow paths', isCustomPlural: false },
    'term/valve.json': { html: 'valve', definition: '<p>A thing.</p>', plural: 'valves', isCustomPlural: false },
    'parts/parts.json': { series: [{ id: 's', numberingScheme: 'manual', hasFigurePart: false, parts: ['p'] }] },
    'parts/p.json': { name: tag('term', 'valve', 'valve'), numberTemplate: '12', numberingMode: 'numbered' },
    'compounds/index.json': { compounds: ['compounds/c.json'] },
    'compounds/c.json': { html: 'salt' },
    'r-group/r.json': {
      html: 'R1',
      descriptions: [
        { id: 'd1', html: 'methyl', flagKeys: [] },
        { id: 'd2', html: 'ethyl', flagKeys: [] },
      ],
    },
  });
  const { spec, terms, parts, compounds, rGroups } = services;
  const [claims, texts] = [true, false].map((isClaim) =>
    spec.fields.filter(({ claim }) => !!claim === isClaim).map(({ domContainer }) => summarizeTags(domContainer)),
  );
  const show = ({ specCount, claimsCount, numWarnings }: Pick<TagUsageInfo, 'specCount' | 'claimsCount' | 'numWarnings'>) =>
    [specCount, claimsCount, numWarnings].join(' ');
  const [flow, valve] = terms.sortedTerms.map((term) => new TermUsageInfo(term, texts!, claims!, parts.parts));
  expect([show(flow!), flow!.defsCount, flow!.partsCount]).toEqual(['1 2 1', 1, 0]);
  expect([show(valve!), valve!.defsCount, valve!.partsCount]).toEqual(['1 0 2', 0, 1]);
  expect(compounds.compounds.map((each) => show(new CompoundUsageInfo(each, texts!, claims!)))).toEqual(['0 0 2']);
  const group = new RGroupUsageInfo(rGroups.sortedRGroups[0]!, texts!, claims!);
  expect(group.descriptions.map(show)).toEqual(['1 0 1', '0 0 2']);
});
