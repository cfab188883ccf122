/** Claims and their templates as a document holds them, brought up to date. */
import { captureException } from '../../common/report.ts';
import { claimLevels } from '../../editor/claim-editing.ts';
import type { LoadOptions } from '../base/document-service.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, listedPaths, readRecord, storedText } from '../storage/stored-record.ts';
import type { ClaimData, ClaimReferenceWordings, ClaimsData, StoredClaim, TransformationTemplates } from './stored-claims.ts';

/**
 * Converts only what is handed out; nothing is written back, so `lastModified` remains that of the
 * stored file.
 */
export async function readClaims(filesystem: Filesystem, { migrateSuggestionAuthorsTo }: LoadOptions = {}): Promise<ClaimsData> {
  const data = await readClaimsIndex(filesystem);
  const claims = data.claims.map((claim) => {
    // A claim that needs neither conversion skips the parser, so its HTML stays exactly as stored.
    if (!migrateSuggestionAuthorsTo && !claim.html.includes('<blockquote')) return claim;
    const { body } = new DOMParser().parseFromString(claim.html, 'text/html');
    replaceBlockquotes(body);
    if (migrateSuggestionAuthorsTo) setSuggestionAuthors(body, migrateSuggestionAuthorsTo.uuid);
    return { ...claim, html: body.innerHTML };
  });
  return { ...data, claims };
}

/** Without conversions, for reloads. */
export async function readClaimsIndex(filesystem: Filesystem): Promise<ClaimsData> {
  const index = await readRecord(filesystem, entryPaths.claims.index);
  return {
    claims: await Promise.all(listedClaims(filesystem, index.claims).map((claim) => readClaim(filesystem, claim))),
    numIndependent: Number(index.numIndependent) || 0,
    statusStyleData: isRecord(index.statusStyleData) ? index.statusStyleData : {},
  };
}

/** Older documents list the file names alone. */
function listedClaims(filesystem: Filesystem, list: unknown): readonly StoredClaim[] {
  // Without a list in the index, the paths come from `listedPaths`. The folder is cut off because
  // `readClaim` puts it in front again.
  if (!Array.isArray(list))
    return listedPaths(filesystem, list, entryPaths.claims.index, 'html').map((path) => ({ filename: path.slice('claims/'.length) }));
  const claims = list.map((claim): StoredClaim => (isRecord(claim) ? (claim as unknown as StoredClaim) : { filename: storedText(claim) }));
  // Entries without a file name are dropped, and of equal names the first stays: a, b, a gives a,
  // b. The file name supplies the tag value, so two claims would otherwise share one.
  return claims.filter(({ filename }, index) => filename && claims.findIndex((claim) => claim.filename === filename) === index);
}

async function readClaim(filesystem: Filesystem, { filename, previousStatus, statusAction }: StoredClaim): Promise<ClaimData> {
  // An empty status leaves its key out, so the claim does not carry it as undefined.
  const status = { ...(previousStatus && { previousStatus }), ...(statusAction && { statusAction }) };
  const path = `${entryFolders.claims}/${filename}`;
  const file = filesystem.getFile(path);
  if (file) return { html: await file.getHtml(), tagValue: file.basename, lastModified: file.getLastModified(), ...status };
  // The loss is reported, but an empty claim keeps the place, as claims are counted by position
  // and those behind it would otherwise move up.
  captureException('Claim file not found', { path });
  return { html: '', tagValue: crypto.randomUUID(), lastModified: filesystem.now(), ...status };
}

/** Older claims have their clauses in blockquotes, one within the other; levels have taken their place. */
function replaceBlockquotes(claim: HTMLElement): void {
  // Counts the unbroken run of blockquotes directly above the element. Any other element between
  // them ends the count, so a paragraph in a list item gets 0.
  const depthOf = (element: Element) => {
    let depth = 0;
    for (let parent = element.parentElement; parent?.tagName === 'BLOCKQUOTE'; parent = parent.parentElement) depth++;
    return depth;
  };
  // All depths are taken before the first blockquote goes, since they can't be told afterwards.
  const depths = Array.from(claim.querySelectorAll('blockquote p'), (paragraph) => [paragraph, depthOf(paragraph)] as const);
  // The list found here is fixed, so an inner blockquote that moves up when the outer one is
  // replaced still gets its turn.
  for (const quote of claim.querySelectorAll('blockquote')) quote.replaceWith(...quote.childNodes);
  // Depth 1 takes the first level and depth 2 the second; anything deeper than the list takes the
  // last. Depth 0 is passed over, as it would point before the first level.
  for (const [paragraph, depth] of depths) if (depth) paragraph.className = claimLevels[Math.min(depth, claimLevels.length) - 1]!;
}

/** Rows and cells of tables carry the names of their markers, joined by commas, since no element may stand between them. */
const markerAttributes = ['start-before', 'start-after', 'end-before', 'end-after'].map((place) => `data-suggestion-${place}`);

/** The author is the last part of a suggestion's name: type, id, author; old names have a subtype before the id. */
function setSuggestionAuthors(claim: HTMLElement, author: string): void {
  const rename = (name: string) => {
    // Everything but the last part is kept, and at least two parts: "insertion:s1:ann" becomes
    // "insertion:s1:bob", "insertion:sub:s1:ann" becomes "insertion:sub:s1:bob", and
    // "insertion:s1", which has no author, gains one without losing its id.
    const parts = name.split(':');
    return [...parts.slice(0, Math.max(parts.length - 1, 2)), author].join(':');
  };
  for (const marker of claim.querySelectorAll('suggestion-start[name], suggestion-end[name]'))
    marker.setAttribute('name', rename(marker.getAttribute('name')!));
  // Each name in the comma-joined list is renamed by itself; treated as one name, only the last
  // would get the new author.
  for (const attribute of markerAttributes)
    for (const element of claim.querySelectorAll(`[${attribute}]`))
      element.setAttribute(attribute, element.getAttribute(attribute)!.split(',').map(rename).join(','));
}

export async function readTransformationTemplates(filesystem: Filesystem): Promise<TransformationTemplates> {
  // A missing or empty template reads as null.
  const read = async (path: string) => (await readRecord(filesystem, path)).template || null;
  const { transformationCrm, transformationApparatus, claimToSummary, claimPhrases } = entryPaths.claims;
  return {
    crm: await read(transformationCrm),
    apparatus: await read(transformationApparatus),
    claimToSummary: await read(claimToSummary),
    claimPhrases: await read(claimPhrases),
  };
}

/** Null when nothing is stored. */
export async function readClaimTagTemplates(filesystem: Filesystem): Promise<ClaimReferenceWordings | null> {
  const path = entryPaths.claims.multipleDependentText;
  // Asked before reading, so that an absent file can be told from a stored record that is empty.
  if (!filesystem.getFile(path)) return null;
  const stored = await readRecord(filesystem, path);
  // The older form holds one set of wordings under `template`, which becomes `default`. If
  // `default` is there as well, the record is left alone.
  return ('template' in stored && !('default' in stored) ? { default: stored.template } : stored) as ClaimReferenceWordings;
}

/** Whether another document words its claim references as this one does. */
export async function claimTagTemplatesMatch(
  filesystem: Filesystem,
  { claimTagTemplateData }: { readonly claimTagTemplateData: { readonly templates: ClaimReferenceWordings } },
): Promise<boolean> {
  const stored = await readClaimTagTemplates(filesystem);
  // Only the wordings of this document are checked; further ones in the other document don't count
  // against a match. With nothing stored, the answer is false.
  return !!stored && Object.entries(claimTagTemplateData.templates).every(([id, examples]) => isSameWording(examples, stored[id]));
}

type Wording = ClaimReferenceWordings[string];

/**
 * A wording that the other document lacks counts as empty, so it matches only if this one is empty
 * too.
 */
function isSameWording(one: Wording, other: Wording = {}): boolean {
  const kinds = Object.keys(one) as (keyof Wording)[];
  // The number of kinds has to be compared as well, because `every` looks only at the kinds of
  // `one` and would miss an extra kind in `other`.
  return kinds.length === Object.keys(other).length && kinds.every((kind) => one[kind] === other[kind]);
}
