/** What "Add Section" offers: the sections that offices know, and one for anything else. */
import { fixedLayout } from './fixed-layout.ts';
import type { SectionTemplate, SpecService } from './spec-service.ts';

const described = (title: string): SectionTemplate => ({
  title,
  options: {},
  featureConfigName: 'default',
  content: `<h2>${title}</h2><p></p>`,
});

const others = ['Technical Field', 'Government Interest', 'Sequence Listing'].map(described);
/** The user names it. */
export const otherSection: SectionTemplate = { title: 'Other Section', options: {}, featureConfigName: 'default', content: '<p></p>' };

/** Claims and descriptions of figures stand in a document once. */
export function sectionTemplates({ dynamicSections }: Pick<SpecService, 'dynamicSections'>): readonly SectionTemplate[] {
  const standard = fixedLayout.map((section): SectionTemplate =>
    'proxyType' in section
      ? section
      : { ...section, content: section.content.includes('<p') ? section.content : `${section.content}<p></p>` },
  );
  const isOffered = ({ proxyType }: SectionTemplate) => !proxyType || !dynamicSections.some((section) => section.proxyType === proxyType);
  return [...standard.filter(isOffered), ...others, otherSection];
}
