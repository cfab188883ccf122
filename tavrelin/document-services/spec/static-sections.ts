/** Title page, header and footer of every document, and what they are until something is stored. */
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord } from '../storage/stored-record.ts';
import type { ReadHtml, StaticSectionsData } from './stored-specification.ts';

/** The header and footer that an imported Word file had. */
interface WordBanners {
  /**
   * Missing when there was no such Word header; the defaults then differ from those for a header
   * without a page number only in the footer's case.
   */
  readonly headerXml?: string;
  readonly footerXml?: string;
}

const DOCKET_NUMBER = 'doc-info:docket-number:docket-number:';
/**
 * The same prefix is given for the start and the end, so both sides of the field refer to the
 * docket number.
 */
const docketField = `<span data-role="empty-doc-info" data-auto-sync-end-after="${DOCKET_NUMBER}" data-auto-sync-start-before="${DOCKET_NUMBER}">[Docket Number]</span>`;
const emptyTitlePage = '<p class="text-align-center">&nbsp;</p>';
const pageNumberField = '<span data-role="empty-doc-info" data-export-field="page-number">[Page Number]</span>';

export function defaultHeaderHtml({ headerXml }: WordBanners): string {
  // The page number is added only if the Word header had one, in a paragraph below the docket
  // number.
  const pageNumber = headerXml && hasPageField(headerXml) ? `<p class="header-paragraph">${pageNumberField}</p>` : '';
  return `<p class="header-paragraph">Docket No.&nbsp;${docketField}</p>${pageNumber}`;
}

export function defaultFooterHtml({ footerXml }: WordBanners): string {
  // The reverse of the header: the page number is the default, and only a Word footer without one
  // leaves the paragraph empty. A footer that cannot be read counts as having none.
  return `<p class="footer-paragraph">${footerXml && !hasPageField(footerXml) ? '' : pageNumberField}</p>`;
}

/** By path, as an editor writes them. */
export const newStaticPages: Readonly<Record<string, string>> = {
  [entryPaths.spec.titlePage]: emptyTitlePage,
  [entryPaths.spec.header]: defaultHeaderHtml({}),
  [entryPaths.spec.footer]: defaultFooterHtml({}),
};

/** False for a part that cannot be read. */
function hasPageField(xml: string): boolean {
  const page = new DOMParser().parseFromString(xml, 'application/xml');
  // `DOMParser` doesn't throw on malformed XML but returns a document with this element in it.
  if (page.querySelector('parsererror')) return false;
  // Matches at the start of the instruction, after any spaces: ` page ` counts, `NUMPAGES` does
  // not.
  return Array.from(page.getElementsByTagName('w:instrText')).some(({ textContent }) => /^\s*PAGE/i.test(textContent));
}

export async function readStaticSections(filesystem: Filesystem, styles: WordBanners): Promise<StaticSectionsData> {
  const paths = entryPaths.spec;
  const useDifferentFirstPageBanners = !!(await readRecord(filesystem, paths.index)).useDifferentFirstPageBanners;
  let didMigrate = false;
  const read = async (path: string, defaultHtml: string): Promise<ReadHtml> => {
    const file = filesystem.getFile(path);
    if (file) return { html: await file.getHtml(), lastModified: file.getLastModified() };
    // One missing page is enough to have all static sections marked as changed on loading.
    didMigrate = true;
    // A default has no file to take a time from, so it counts as just modified and passes the
    // `since` check.
    return { html: defaultHtml, lastModified: filesystem.now() };
  };
  const sections = {
    titlePage: await read(paths.titlePage, emptyTitlePage),
    header: await read(paths.header, defaultHeaderHtml(styles)),
    footer: await read(paths.footer, defaultFooterHtml(styles)),
    useDifferentFirstPageBanners,
    ...(useDifferentFirstPageBanners && {
      firstPageBanners: { header: await read(paths.firstPageHeader, ''), footer: await read(paths.firstPageFooter, '') },
    }),
  };
  // `didMigrate` is added last, because the reads above may still set it.
  return { ...sections, didMigrate };
}
