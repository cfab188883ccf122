/** A US office action as the package keeps it: issues between markers, cited documents in spans. Everything in it is invented. */
let issues = 0;
const issue = (text: string): string => {
  const name = String(++issues).padStart(3, '0');
  return `<issue-start name="${name}"></issue-start>${text}<issue-end name="${name}"></issue-end>`;
};
const art = (id: string, text: string): string => `<span class="js-cited-art" data-art-id="${id}">${text}</span>`;
const short = (id: string, text: string): string => `<span class="citation-short-ref" data-art-id="${id}">${text}</span>`;
const [alder, birch] = ['alder-us20190123456', 'birch-us10234567'];

export const officeActionHtml = [
  '<h2>DETAILED ACTION</h2>',
  '<h3>Drawings</h3>',
  `<p>${issue('The drawings are objected to under 37 CFR 1.83(a).')} The drawings must show every feature of the invention specified in the claims. Therefore, the locking ring (claim 9) must be shown or the feature(s) canceled from the claim(s). No new matter should be entered.</p>`,
  '<h3>Claim Objections</h3>',
  `<p>${issue('Claim 4 is objected to because of the following informalities:')} in line 2, “the the poppet” should read “the poppet”. Appropriate correction is required.</p>`,
  '<h3>Claim Rejections - 35 USC § 102</h3>',
  `<p>${issue(`Claims 1-3 and 7 are rejected under 35 U.S.C. 102(a)(1) as being anticipated by ${art(alder, 'Alder et al. (US 2019/0123456 A1)')}.`)}</p>`,
  `<p>Regarding claim 1, ${short(alder, 'Alder')} discloses a fluid coupling comprising a valve body 12 that defines a flow path (paragraph [0021]), a poppet 20 received in the valve body (paragraphs [0023]-[0025]), and a wear indicator 31 that changes its position when the poppet is worn (Fig. 4; ¶ 0031).</p>`,
  `<p>Regarding claim 2, ${short(alder, 'Alder')} discloses that the poppet is hollow ([0026]).</p>`,
  `<p>Regarding claims 3 and 7, ${short(alder, 'Alder')} discloses a spring and a seal ([0028], [0033]).</p>`,
  '<h3>Claim Rejections - 35 USC § 103</h3>',
  `<p>${issue(`Claims 4-6 and 8 are rejected under 35 U.S.C. 103 as being unpatentable over ${art(alder, 'Alder et al. (US 2019/0123456 A1)')} in view of ${art(birch, 'Birch (US 10,234,567 B2)')}.`)}</p>`,
  `<p>Regarding claim 4, ${short(alder, 'Alder')} does not disclose that the poppet is made of a ceramic. ${short(birch, 'Birch')} teaches a ceramic poppet (col. 4, lines 10-22). It would have been obvious to one of ordinary skill in the art before the effective filing date of the claimed invention to modify the poppet of ${short(alder, 'Alder')} with the ceramic of ${short(birch, 'Birch')} in order to reduce wear.</p>`,
  '<h3>Allowable Subject Matter</h3>',
  `<p>${issue('Claims 9 and 10 are objected to as being dependent upon a rejected base claim, but would be allowable if rewritten in independent form including all of the limitations of the base claim and any intervening claims.')}</p>`,
  '<h3>Conclusion</h3>',
  '<p>The prior art made of record and not relied upon is considered pertinent to applicant’s disclosure.</p>',
].join('');

export const originalClaims = [
  '<p>1. A fluid coupling, comprising:</p><p>a valve body that defines a flow path;</p><p>a poppet received in the valve body; and</p><p>a wear indicator that changes its position when the poppet is worn.</p>',
  '<p>2. The fluid coupling of claim 1, wherein the poppet is hollow.</p>',
  '<p>3. The fluid coupling of claim 1, further comprising a spring that urges the poppet against a seat.</p>',
  '<p>4. The fluid coupling of claim 1, wherein the the poppet is made of a ceramic.</p>',
].join('');
