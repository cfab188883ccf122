/** Words with one part of speech, those of claim language among them. In phrases "_" stands for the blank. */
import type { PosTagKey } from '../pos-tags.ts';

/**
 * Each value is one text of lower-case entries, keyed by tag; most texts start with a line break
 * and run over several lines, so a reader has to trim and split on runs of white space, since a
 * split on single blanks would leave empty entries and stray line breaks. Apostrophes, hyphens and
 * slashes belong to the entry ("can't", "non-transitory", "and/or"). Phrases nest across tags:
 * "at_least" is JJ, "at_least_one" JJC, so the longest match has to win. "may" stands under MD,
 * which is why the months under CD go from april to june. A tag without a row yields undefined.
 */
export const fixedWords: Readonly<Partial<Record<PosTagKey, string>>> = {
  INN: `
    onto of into across between at down as from around with among upon amid along off on within in during per throughout through than via up
    behind above beyond against under wherein whereby to_by less_than_or_equal_to as_defined_in as_recited_in as_set_forth_in as_claimed_in
    according_to in_accordance_with having_stored_thereon adjacent_to next_to with_respect_to representative_of associated_with`,
  INV: `to operable_to`,
  JJC: `
    plurality_of pluralities_of sequence_of sequences_of count_of counts_of number_of numbers_of portion_of portions_of multiplicity_of
    multiplicities_of group_of groups_of set_of sets_of pair_of pairs_of group_consisting_of at_least_one at_least_two at_least_some
    one_or_more two_or_more at_least_one_of at_least_two_of first_and_second one_of two_of`,
  DT: `
    this these those any each every another both either neither some several various many much few least own no a an the said enough half
    whatever whichever whose lots la le les des de du el`,
  RB: `
    again ago ahead almost already also altogether always anyhow anyway apart away back backwards barely downwards elsewhere ever everywhere
    forever forth further hence here hereby herein hereinafter hereof how indeed instead just later maybe meanwhile moreover namely never
    nevertheless nonetheless now nowhere often once only otherwise perhaps quite rather regardless seldom sometimes somewhat somewhere soon
    still such sufficiently thereafter thereby therefrom therein thereof thereon thereto thus together too twice upwards very wherever why
    so of_course at_most at_all per_se vice_versa at_least_in_part based_at_least_in_part_on in_part in_turn as_well for_example
    for_instance`,
  JJ: `
    afghan african albanian algerian american arab argentinian armenian asian australian austrian bangladeshi belarusian belgian bolivian
    brazilian british bulgarian californian cambodian cameroonian canadian chilean chinese colombian croatian cuban cypriot czech danish
    dominican dutch ecuadorian egyptian english estonian ethiopian european finnish french georgian german ghanaian greek guatemalan haitian
    hawaiian hungarian icelandic indian indonesian iranian iraqi irish israeli italian jamaican japanese jordanian kenyan korean kuwaiti
    latvian lebanese libyan lithuanian malaysian maltese mexican mongolian moroccan nepalese nigerian norwegian pakistani palestinian
    panamanian peruvian philippine polish portuguese romanian russian saudi scottish senegalese serbian singaporean slovak slovenian somali
    spanish swedish swiss syrian taiwanese texan thai tunisian turkish ukrainian venezuelan vietnamese welsh other most last all given
    multiple appropriate limited random essential secondary prime mixed latter certain entire non-transitory computer-readable
    machine-readable predetermined predefined associated wireless uppermost lowermost innermost outermost foremost utmost topmost bottommost
    in_situ in_vitro in_vivo ad_hoc de_facto bona_fide up_front brand_new at_least cloud_computing ad_infinitum pro_rata de_novo ex_vivo
    in_silico de_minimis up_to_date ready_made built_in high_end low_end real_time long_term short_term so_called well_known full_duplex
    half_duplex solid_state`,
  CD: `
    zero two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty
    thirty forty fifty sixty seventy eighty ninety hundred thousand million billion trillion quadrillion quintillion sextillion septillion
    octillion nonillion decillion january february march april june july august september october november december monday tuesday wednesday
    thursday friday saturday sunday`,
  IN: `
    which until out except by since about without after despite below unless whereas unlike towards besides 'o e.g eg i.e ie a_la
    in_response`,
  GC: `therefore while whether though because if however before although that when where then that_is in_which_case`,
  CC: `yet or nor but for and and/or plus versus not`,
  MD: `can may could might will would must shall should ought can't couldn't mightn't mustn't shouldn't wouldn't lets let's who'd ought_to`,
  PRP: `
    it they i them you she me he him her us we thou something nothing none anything anyone everything everyone someone nobody itself
    themselves il elle`,
  PP: `my your his its their our mine yours hers theirs ours thy thine one's another's`,
  UH: `
    aha ahem alas amen aw bravo bye cheers dammit damn eek eh er gee goodbye gosh ha haha hello hey hi hmm hooray huh meh nah nope oh ooh
    oops ouch ow phew psst ugh uh um whoa wow yeah yes yikes`,
  VB: `define avoid added took hit has don't won't what's make_up`,
  VBD: `had been began came did meant where'd when'd how'd what'd`,
  VBN: `known shown seen born`,
  VBP: `am go affect`,
  VBZ: `says means`,
  VBG: `being according resulting developing staining obtaining determining`,
  CP: `isn't ain't aren't`,
  JJR: `higher larger better earlier easier`,
  JJS: `biggest`,
  RBR: `more`,
  EX: `there`,
  NNS: `friends`,
  FW: `etc a_priori et_cetera et_al`,
};
