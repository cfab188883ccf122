/** The Word library's part of `word.ts`, which runs in a page. */
import { DecoratedDocx } from '../../tavrelin/docx-library/patent/decorated-docx.ts';
import { Docx } from '../../tavrelin/docx-library/docx.ts';
import { OoxmlClaimset } from '../../tavrelin/docx-library/patent/ooxml-claimset.ts';

export async function convert(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const docx = await Docx.fromZipBuffer(bytes);
  // Leaves the claims undecorated, so this covers the conversion to HTML alone; claims are the
  // matter of `relateClaims`.
  return docx.extractHtml({ decorateClaims: false });
}

export async function relateClaims(bytes: Uint8Array<ArrayBuffer>): Promise<unknown> {
  const claimset = new OoxmlClaimset(new DecoratedDocx(await Docx.fromZipBuffer(bytes)));
  // One claim set answers for all claims, so the file is unpacked and parsed only once per run.
  return claimset.claims.map((claim) => claimset.getValidationIds(claim));
}
