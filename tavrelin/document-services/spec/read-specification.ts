/** The sections of the specification as a document holds them. Older documents have a fixed list of sections, and older HTML. */
import { captureException } from '../../common/report.ts';
import { sectionFeatureConfigs, type SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import { entryPaths, specSectionPath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readRecord, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import { migrateSpecSections } from './fixed-layout.ts';
import { migrateSectionHtml } from './section-migrations.ts';
import {
  isProxySectionEntry,
  proxyTypes,
  type InlineSectionEntry,
  type ProxyType,
  type SectionEntry,
  type SpecSectionsData,
} from './stored-specification.ts';

/**
 * A list in the index, even an empty one, decides which sections there are; without one they are
 * gathered from the files. Both ways then pass through the HTML steps whose marks are missing.
 * Without a list the result counts as migrated even if no HTML changed, because the index still
 * has to receive its list.
 */
export async function readSpecSections(filesystem: Filesystem): Promise<SpecSectionsData> {
  const { sections: list, migrations } = await readRecord(filesystem, entryPaths.spec.index);
  const stored = list ? await readSpecSectionEntries(filesystem) : await readUnlistedSections(filesystem);
  const { sections, didMigrate } = migrateSectionHtml(stored, isRecord(migrations) ? migrations : {});
  return { sections, didMigrate: didMigrate || !list };
}

/** Without conversions, for reloads. */
export async function readSpecSectionEntries(filesystem: Filesystem): Promise<SectionEntry[]> {
  const { sections } = await readRecord(filesystem, entryPaths.spec.index);
  // Shared by the whole reading. Each inline section adds its path before its first `await`, so
  // the order of the list decides: of two entries with one path, the first keeps it.
  const paths = new Set<string>();
  const entries = storedRecords(sections).map((section) =>
    'proxyType' in section ? readProxySection(section) : readInlineSection(filesystem, section, paths),
  );
  // A proxy gives a list, empty for an unknown kind, and an inline section a single entry; `flat`
  // joins them without changing the order.
  return (await Promise.all(entries)).flat();
}

function readProxySection({ proxyType, title, options, id }: StoredRecord): readonly SectionEntry[] {
  // The index is plain JSON, so the kind is checked before the cast. A missing id is replaced by a
  // random one.
  if (proxyTypes.includes(proxyType as ProxyType)) {
    const data = { title: storedText(title), options: isRecord(options) ? options : {}, id: storedText(id) || crypto.randomUUID() };
    return [{ proxyData: { proxyType: proxyType as ProxyType, ...data } }];
  }
  captureException('Unrecognized proxy document section type', { proxyType });
  return [];
}

/** A section is written to its path, so two never share one, and it leads nowhere else. */
async function readInlineSection(filesystem: Filesystem, section: StoredRecord, paths: Set<string>): Promise<SectionEntry> {
  const stored = storedText(section.path);
  // A replaced path has no file yet, so the section reads as empty rather than showing the text of
  // another.
  const path = isSectionPath(stored) && !paths.has(stored) ? stored : specSectionPath(crypto.randomUUID());
  paths.add(path);
  const { featureConfigName: features, title, options } = section;
  // Own keys alone count: with `in`, a stored name such as "toString" would pass as a config.
  const featureConfigName = Object.hasOwn(sectionFeatureConfigs, storedText(features)) ? (features as SectionFeatureConfigName) : 'default';
  const file = filesystem.getFile(path);
  // Reports the path from the index, which tells more than a random replacement would.
  if (!file) captureException('Section file not found', { path: stored });
  return {
    inlineData: { featureConfigName, path, title: storedText(title), options: isRecord(options) ? options : {} },
    html: (await file?.getHtml()) ?? '',
    lastModified: file?.getLastModified() ?? filesystem.now(),
    path,
  };
}

/**
 * These lie among the sections' files but serve other purposes, as `spec/header.html` does; a
 * section with such a path would be written over them.
 */
const staticPaths: readonly string[] = Object.values(entryPaths.spec);
const isSectionPath = (path: string) => /^spec\/[^/]+\.html$/.test(path) && !staticPaths.includes(path);

/**
 * The fixed list of older documents. Where other texts lie beside it, the index has been lost instead:
 * they become sections, since the next write would delete them.
 */
async function readUnlistedSections(filesystem: Filesystem): Promise<readonly SectionEntry[]> {
  const fixed = await migrateSpecSections(filesystem);
  const isFixed = (path: string) => fixed.some((entry) => !isProxySectionEntry(entry) && entry.path === path);
  // Texts at the paths of the fixed layout are what an older document has anyway, and so no sign
  // of a lost index.
  const lost = filesystem.getFiles().filter(({ path }) => isSectionPath(path) && !isFixed(path));
  if (!lost.length) return fixed;
  captureException('Index without a list', { path: entryPaths.spec.index });
  const found = lost.map(async (file): Promise<InlineSectionEntry> => {
    const html = await file.getHtml();
    // Titles are kept in the index, so the first heading down to the third level stands in;
    // without one the title is empty.
    const heading = new DOMParser().parseFromString(html, 'text/html').querySelector('h1, h2, h3');
    const inlineData = { path: file.path, featureConfigName: 'default', title: heading?.textContent ?? '', options: {} } as const;
    return { inlineData, html, lastModified: file.getLastModified(), path: file.path };
  });
  // Found texts come first, in the order of `getFiles`, as their own order went with the index. Of
  // the fixed layout the proxies stay, and those sections that have a file: here a missing file is
  // no reason to add an empty section.
  return [...(await Promise.all(found)), ...fixed.filter((entry) => isProxySectionEntry(entry) || filesystem.getFile(entry.path))];
}
