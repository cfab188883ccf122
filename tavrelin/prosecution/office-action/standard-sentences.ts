/**
 * Sentences that the office adds to every action of a kind. Read as issues of their own they would fill the response with empty sections;
 * the statement that they belong to stands before them.
 */
const standardSentences: readonly RegExp[] = [
  /^Applicant is advised of the obligation under 37 CFR/,
  /^(?:Appropriate c|C)orrection (?:is required\.?(?:\s*See MPEP.*)?$|of the following is required)/s,
  /^Corrected drawing sheets in compliance with 37 CFR 1\.121\(d\)/,
  /^If the changes are not accepted by the examiner/,
  /^Applicant is required to cancel the claim\(s\),? or amend/,
  /^(?:Use|Absence) of the word ["“]?means/,
  /^(?:Conversely, c|C)laim limitations? in this application that (?:use|do not use) the word/,
  /^The presumption that the claim limitation is (?:not )?interpreted/,
  /^The broadest reasonable interpretation of a claim element/,
  /^As explained in MPEP § ?2181/,
  /^Because th(?:is|ese|is\/these) claim limitations?(?:\(s\))? (?:is|are|is\/are) being interpreted/,
  /^If applicant does not intend to have/,
  /^In response to [Aa]pplicant['’]s arguments?/,
  /^This is a (?:provisional )?(?:non-?statutory |statutory )?(?:obviousness-type )?double patenting rejection/,
  /^Restriction for examination purposes as indicated is proper/,
  /^Applicant is advised that the reply to this requirement/,
  /^If the reply does not distinctly and specifically point out/,
  /^If claims are (?:subsequently )?added after the election/,
  /^(?:Until|Where|Upon the allowance of|Should) (?:all claims to the elected|applicant elects|a generic claim|applicant traverse)/,
  /^Applicant is reminded that (?:upon the cancell?ation of claims to a non-?elected|in order for a patent issuing)/,
  /^Should applicant desire to obtain the benefit of foreign priority/,
  /^Additionally, in order for rejoinder to occur/,
  /^Further, note that the prohibition against double patenting/,
  /^There is an? (?:serious )?(?:search|examination)\b.{0,30} burden/,
  /^When responding to this [Oo]ffice [Aa]ction, [Aa]pplicant is advised/,
  /^A telephone call was made to/,
  /^Any comments considered necessary by applicant/,
];

export const isStandardSentence = (sentence: string): boolean => standardSentences.some((standard) => standard.test(sentence));
