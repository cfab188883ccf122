/** The sections that every specification had before users could choose them, and how they become ordinary sections. */
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readRecord } from '../storage/stored-record.ts';
import type { SectionEntry, StoredInlineSection, StoredProxySection } from './stored-specification.ts';

/** A section's content begins with its heading, which older documents did not store. */
export type FixedSection = (StoredInlineSection & { readonly content: string }) | Omit<StoredProxySection, 'id'>;

const paths = entryPaths.fixedSpec;

/** In the order of the document. */
export const fixedLayout: readonly FixedSection[] = [
  {
    path: paths.crossReference,
    title: 'Cross-Reference to Related Applications',
    featureConfigName: 'default',
    options: {},
    content: '<h2>Cross-Reference to Related Applications</h2>',
  },
  { path: paths.background, title: 'Background', featureConfigName: 'default', options: {}, content: '<h2>Background</h2>' },
  { path: paths.briefSummary, title: 'Summary', featureConfigName: 'default', options: {}, content: '<h2>Summary</h2>' },
  {
    path: paths.briefDescriptionFrontMatter,
    title: 'Drawings, Introduction',
    featureConfigName: 'default',
    options: {},
    content: '<h2>Brief Description of the Drawings</h2>',
  },
  { proxyType: 'briefDescription', title: 'Brief Description of the Drawings', options: {} },
  {
    path: paths.detailedDescriptionIntro,
    title: 'Detailed Description, Introduction',
    featureConfigName: 'description',
    options: {},
    content: '<h2>Detailed Description</h2>',
  },
  { proxyType: 'detailedDescription', title: 'Detailed Description', options: {} },
  { path: paths.detailedDescriptionConclusion, title: 'Conclusion', featureConfigName: 'description', options: {}, content: '' },
  {
    path: paths.claimsFrontMatter,
    title: 'Claims, Introduction',
    featureConfigName: 'unnumbered',
    options: { pageBreakBefore: true },
    content: '<h2>Claims</h2><p>What is claimed is:</p>',
  },
  { proxyType: 'claims', title: 'Claims', options: {} },
  {
    path: paths.abstract,
    title: 'Abstract',
    featureConfigName: 'unnumbered',
    options: { pageBreakBefore: true, isAbstract: true },
    content: '<h2>Abstract</h2>',
  },
];

/**
 * Gives one entry for each section of `fixedLayout`, in that order, since `Promise.all` keeps it
 * whichever file is read first. It writes nothing: the entries reach the document with a later
 * write.
 */
export async function migrateSpecSections(filesystem: Filesystem): Promise<SectionEntry[]> {
  const { migrations } = await readRecord(filesystem, entryPaths.spec.index);
  // With this mark the files already begin with their headings, and putting `content` before them
  // would show each heading twice. An index without a `migrations` record counts as unmarked.
  const hasHeadings = isRecord(migrations) && !!migrations.editableHeadings;
  return Promise.all(
    fixedLayout.map(async (section): Promise<SectionEntry> => {
      // A proxy section has no file to read. The layout leaves out its id, so each call makes a
      // new one.
      if ('proxyType' in section) return { proxyData: { ...section, id: crypto.randomUUID() } };
      const { content, ...inlineData } = section;
      const file = filesystem.getFile(section.path);
      // A section whose file is missing is kept: its text is empty and its time is the present
      // one.
      const stored = (await file?.getHtml()) ?? '';
      // Unmarked, a background stored as "<p>Old</p>" becomes "<h2>Background</h2><p>Old</p>".
      // With nothing stored it becomes "<h2>Background</h2><p></p>", so that a paragraph follows
      // the heading; the claims introduction brings its own paragraph and gets no empty one.
      // Marked, the stored text stays as it is, even when empty.
      return {
        inlineData,
        path: section.path,
        html: hasHeadings ? stored : content + (stored || (content.includes('<p') ? '' : '<p></p>')),
        lastModified: file?.getLastModified() ?? filesystem.now(),
      };
    }),
  );
}
