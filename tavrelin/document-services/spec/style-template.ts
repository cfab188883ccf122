/** An empty EP document with the page styles of another document: its Word styles, header, footer and their pictures, on A4. */
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { entryPaths } from '../storage/entry-paths.ts';

const { header, footer, firstPageHeader, firstPageFooter, index } = entryPaths.spec;

/** What the source lacks is left out. */
export async function styleTemplate(source: ZipArchive): Promise<ZipArchive> {
  const specIndex = JSON.parse((await source.file(index)?.text()) || '{}') as { useDifferentFirstPageBanners?: boolean };
  const hasFirstPageBanners = specIndex.useDifferentFirstPageBanners === true;
  const taken = [header, footer, ...(hasFirstPageBanners ? [firstPageHeader, firstPageFooter] : [])] as readonly string[];

  const template = new ZipArchive();
  for (const entry of source.entries)
    if (/^(styles|media)\//.test(entry.path) || taken.includes(entry.path)) template.file(entry.path, await entry.bytes());
  if (hasFirstPageBanners) template.file(index, JSON.stringify({ useDifferentFirstPageBanners: true }));
  template.file(entryPaths.caseData, JSON.stringify({ contentMode: 'ep-office-action', isPageSizeA4: true }));
  return template;
}
