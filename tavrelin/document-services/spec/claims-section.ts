/** Tells the sections that exports treat as the claims: the claims themselves, and what stands right before them. */
import { SectionHeadingIdentifier } from '../../claim-language/section-tag.ts';
import type { SpecSection } from './spec-section.ts';

/** With the section behind it, a preface ("What is claimed is:") counts too. */
export function isClaimsSection(section: SpecSection, next?: SpecSection): boolean {
  if (section.proxyType === 'claims') return true;
  if (next?.proxyType !== 'claims') return false;
  if (section.title.toLowerCase() === 'claims preface') return true;
  if (section.proxyType || !section.html) return false;
  const { body } = new DOMParser().parseFromString(section.html, 'text/html');
  const first = Array.from(body.querySelectorAll('h1, h2, h3, h4, h5, h6, p'), ({ textContent }) => textContent.trim()).find(Boolean);
  return !!first && new SectionHeadingIdentifier().identifyHeading(first) === 'claims';
}
