/** Adjectives, and how they become adverbs and are compared. */

/** Nouns and verbs that are adjectives too ("metal", "close") are left out: they would never be read as nouns again. */
export const adjectives: readonly string[] = `
aberrant abnormal abrupt absent absolute abstract absurd abundant academic accurate acidic actual acute adaptive adequate adjacent
advanced adverse aerobic aerodynamic aesthetic aged aggressive agile agricultural airborne airtight alert algebraic alien aligned alike
alive allergic ambient ample ancient angular animated annual annular anterior anticipated antique apparent arbitrary architectural arcuate
arid artificial asymmetric asymptotic athletic atmospheric atomic attentive attractive aural authentic auxiliary aware axial bacterial bad
balanced bare basic beneficial benign big biometric bistable bitter bizarre black blank bloody blunt bold brief bright brilliant brisk
broad bulky burdensome capacitive cellular central certain cheap chronic circular circumferential civil closed cloudy coarse coaxial
coextensive cohesive coincident cold colinear colossal commercial common compact competent complementary complicated comprehensive concave
concentric conceptual concise concurrent conductive confidential confusing congruent consecutive consistent contemporary continual
controversial convenient convergent convex coplanar correct corresponding corrosive costly counterclockwise criminal crucial cryogenic
crystalline cubic cultural cumbersome curved customary cyclic damp dead decent decisive dedicated deep defective deficient definite
deliberate delicate dense descriptive detailed determinate detrimental diagonal different difficult diffuse digital dim diminutive direct
dirty discrete dissimilar distal distant distinct distinctive diverse domestic dominant dormant double downstream drab drastic dual
ductile due dynamic early eastern easy eccentric economic effective efficient elaborate elastic elastomeric electric electromagnetic
electronic elementary elongate elongated embryonic energetic entire environmental equal equidistant essential eternal eventual exact
excellent excessive exclusive exempt exhaustive exotic expansive expensive experimental explicit explosive extensive external
extraordinary extreme factual faint fair false familiar fantastic far fatal faulty federal female fertile final financial fine finite firm
first fiscal fixed fluent fluidic foregoing foreign formal former fortunate fourth-order fragile fragrant frequent fresh frontal frozen
full fundamental general generic genetic genuine geographic geometric gigantic global good gradual grand great green hard harmonic healthy
heavy hectic hermetic hexagonal high historic hollow horizontal huge human humid hybrid hydraulic hydrophilic hydrophobic hygienic
hyperbolic idle ill illegal imaginary immature immediate immense imminent immune imperfect implicit important impressive improper
inaccurate inactive inadequate inadvertent inappropriate incidental inclusive incomplete inconsistent inconvenient incorrect incremental
indefinite independent indirect industrial inefficient inelastic inert inexpensive inferior infinite informal infrared infrequent inherent
initial inner inorganic insecure insensitive insignificant insoluble instructive insufficient intact integral intellectual intelligent
intense intensive interactive interesting intermediate intermittent internal intricate intrinsic intuitive invalid inventive inverse
inward ionic irregular irrelevant isolated isothermal isotropic judicial kinetic large late latent lateral latter lengthy lethal liberal
likely linear lingual lipophilic literal lively local logarithmic long longitudinal loose lossy loud low lower lunar macroscopic magnetic
main major mandatory marginal marital maritime massive mature maximal mediocre medium-sized melodic mental mere metallic microscopic mild
military minimal minor moderate modern modest modular moist molecular molten momentary monolithic movable multilayer multiplexing
municipal muscular mutual narrow natural naval nearby neat necessary neighboring neighbouring neural neutral new nickel-plated nimble
nocturnal noisy nominal nonlinear nontransitory normal northern nuclear numeric obese oblique obscure obsolete odd offline oily old
one-fourth one-third online opaque open operative opposite optimal optimised optimized oral ordinary organic orthogonal oscillatory
outbound outdated outdoor outer outgoing outstanding outward oval overall overweight pale parallel parametric parasitic partial particular
passive past pathetic peculiar pending pentagonal perfect periodic peripheral permanent perpendicular persistent personal pertinent
pervasive photographic photosensitive photovoltaic pivotal pivoting planar pleasant plural polar polite polygonal polymeric poor popular
positive posterior potent precise predominant preferential pregnant preliminary premature present presumptive prevalent primary prior
private productive proficient profound progressive prolific prominent prompt proper proportionate proprietary protective proximal punctual
pure quick quiet radial radioactive random rapid rare raw ready real recent reciprocal rectangular rectilinear recurrent red reddish
redundant reflective regular related relevant reluctant remote repetitive residual resilient resistant resistive resonant respective
responsive restrictive rich rigid ripe robust rotary rough royal rudimentary rural rustic sad safe salient salty same satisfactory scarce
scientific second secondary secret secure selective self-contained semantic semicircular semiconductive senior sensitive separate
sequential severe shallow sharp short sick significant silent silly similar simple sincere single singular sinusoidal skilled sleepy
slight slim slippery slow small smart smooth snug so-called sober social soft solar solemn soluble sophisticated sore sour southern spare
sparse spatial special specific spectral splendid stagnant standalone standard stationary statutory steady steep sterile sticky stiff
stochastic straightforward strange strategic strict striking strong structural stubborn sturdy subjective subsequent substantial subtle
successive sudden sufficient superficial superior supersonic supplemental supplementary supportive supreme sure sweet swift symbolic
symmetric tactile tall tame tangential tart tasty telescopic temporal temporary tender ternary therapeutic thermal thermosetting thick
thin thirsty thorough tight timely tiny tired toroidal toxic transient translucent transparent transverse trapezoidal triangular tricky
trivial troublesome true trustworthy tubular turbulent ugly ultimate ultrasonic unauthorized unaware uncertain unclear uncommon unequal
uneven unexpected unfortunate uniform unilateral unimportant unique universal unknown unlikely unnecessary unpleasant unrelated unsafe
untrue unused unusual upper upright upstream urban urgent usual utter vacant vague valid vast verbal verbose versatile vibrant virtual
visual vital vivid volatile voltaic volumetric voluntary wary watertight wavy weak wealthy weary weird western white whole wicked wide
widespread wild wise wooden worldwide wrong yellow young zany
`
  .trim()
  .split(/\s+/);

/**
 * Adjectives that form no adverb of their own: there is no "bigly" to make from "big". The set is
 * independent of the adjectives list: "foreign" and "black" stand in both, but "several", "many"
 * and "mixed" only here, and a word entered here is not thereby an adjective there. Entries are in
 * lower case and parted by any white space. The trim matters, because the text starts and ends
 * with a line break and the split would otherwise put an empty string into the set. A word entered
 * twice counts once, and the test of the word lists expects 42 of them.
 */
export const withoutAdverb: ReadonlySet<string> = new Set(
  `
foreign black modern next difficult young parallel fixed mixed same big little long tall fat red blue green white brown yellow purple pink
orange gray grey old small tiny other own several many few round square ill asleep alive alone afraid aware
`
    .trim()
    .split(/\s+/),
);

/** Compared with "er" and "est" as they stand. */
export const comparedRegularly: ReadonlySet<string> = new Set(
  `
big cheap clean cold deep fast high long low new old short small strong thick thin wide young
able ample apt bald bare beige bland blank bleak blind blond blue blunt bold brave brief bright brisk broad brown calm chaste clear close
coarse cool coy crisp crude cruel damp dark dear dense dim drab dull dumb fair faint false fat few fierce fine firm fit flat fond frail frank
free fresh full gaunt glad grand grave great green grim gross gruff hard harsh hoarse hot huge humble keen kind lame large late lax lean lewd
light limp loose loud mad meek mild mute narrow near neat nimble noble numb odd pale pink plain plump poor posh prim prompt proud pure quick
quiet rare rash red rich ripe rough round rude sad safe sane scarce severe shallow sharp sheer shrewd shrill shy simple slack sleek slick
slight slim slow sly smart smooth snug soft sore sound sour spare sparse square squat stale stark steep stern stiff stout straight strange
strict sure sweet swift tall tame tart taut tense terse tight tough trim true vague vast warm weak weird wet white wild wise yellow
`
    .trim()
    .split(/\s+/),
);
