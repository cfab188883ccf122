/** Rules for the endings of nouns: what the pattern finds is replaced. The first rule that fits counts. */

export type NounRule = readonly [pattern: RegExp, ending: string];

/**
 * Order carries the meaning here: narrow endings stand before wide ones, and the bare end of the
 * word comes last, so some rule fits whatever the input. "matrix" becomes "matrices" because its
 * rule precedes the one that adds "es" after x; "city" gives "cities", while "day" falls through
 * to "days". Rules with "$&" put back what they found, which keeps "chassis" from the later "sis"
 * rule and leaves plurals such as "media" and "mice" as they are. A lookbehind only tests the
 * stem, so just the letters after it are replaced; where nothing follows it, the ending is simply
 * added.
 */
export const pluralRules: readonly NounRule[] = [
  [/\b(?:means|chassis)$/i, '$&'],
  [/(?<=\bax|test)is$/i, 'es'],
  [/(?<=octop|vir|radi|nucle|fung|cact|stimul)us$/i, 'i'],
  [/(?:octop|vir)i$/i, '$&'],
  [/(?<=[rl])f$/i, 'ves'],
  [/(?<=alias|status)$/i, 'es'],
  [/(?<=bu)s$/i, 'ses'],
  [/(?<=alo|ado|ato|ero|eto|edo)$/i, 'es'],
  [/(?<=t|i)um$/i, 'a'],
  [/[ti]a$/i, '$&'],
  [/sis$/i, 'ses'],
  [/(?<=[^f])fe$/i, 'ves'],
  [/(?<=hive)$/i, 's'],
  [/(?<=[^aeiouy]|qu)y$/i, 'ies'],
  [/(?<=matr|vert|ind|cort)(?:ix|ex)$/i, 'ices'],
  [/(?<=x|ch|sh|s|z)$/i, 'es'],
  [/(?<=\b[ml])ouse$/i, 'ice'],
  [/\b[ml]ice$/i, '$&'],
  [/^ox$/i, 'oxen'],
  [/^oxen$/i, '$&'],
  [/(?<=antenna|formula|nebula|vertebra|vita)$/i, 'e'],
  [/(?<!^talis.*|hu)man$/i, 'men'],
  [/$/, 's'],
];

/**
 * The first two rules protect singulars that end in s, such as "glass" and "virus", from the last
 * rule, which strips any s. The second has no i flag on purpose: "CPUs" ends in a capital U and a
 * small s, so it passes on and becomes "CPU"; "menus" and "skis" get through by the lookbehinds.
 * "movies" must lose its s before the "ies" rule could make a y of it, as it does in "bodies".
 * "shelves" gives "shelf", but "valves" is in neither "ves" list and ends as "valve". A word
 * without a fitting ending, such as "door", matches no rule.
 */
export const singularRules: readonly NounRule[] = [
  [/(?:series|news|ss|\b(?:lens|bias|alias|canvas|atlas|thermos|means|chassis))$/i, '$&'],
  [/(?<!\b(?:men|gur|em))us$|(?<!\b(?:sk|tax|kiw|alib))is$/, '$&'], // "CPUs" and "APIs" are plural
  [/(?<=(?:movie|cookie|calorie|\b[dlpt]ie))s$/i, ''],
  [/(?<=.)ies$/i, 'y'],
  [/(?<=kni|wi|\bli)ves$/i, 'fe'],
  [/(?<=shel|sel|wol|scar|whar|dwar|thie|\b(?:hal|cal|el|hoo|lea|loa|shea))ves$/i, 'f'],
  [/(?<=antenna|formula|nebula|vertebra|vita)e$/i, ''],
  [/(?<=octop|vir|radi|nucle|fung|cact|stimul)i$/i, 'us'],
  [/(?<=ly|\bba|diagno|the|progno|synop|empha)ses$/i, 'sis'],
  [/(?<=vert|ind|cort)ices$/i, 'ex'],
  [/(?<=matr|append)ices$/i, 'ix'],
  [/(?<=\bax|test)es$/i, 'is'],
  [/(?<=(?:\b|head)ache|cache|niche|\b(?:t|h|can)oe)s$/i, ''],
  [/(?<=(?:[ao]|\b(?:f|r|ab|exc|mis|re)?)use)s$/i, ''], // "clauses", but "viruses"
  [/(?<=x|ch|sh|ss|us|tz|zz|o|\b(?:len|bia|canva|atla|alia|iri|thermo)s)es$/i, ''],
  [/(?<!speci|regi|abdo)men$/i, 'man'],
  [/(?<=[ti])a$/i, 'um'],
  [/(?<=\b[ml])ice$/i, 'ouse'],
  [/s$/i, ''],
];
