/**
 * Base forms of verbs, so that "receiving" is told from "ceiling".
 * Left out on purpose: verbs that would hide a longer one ("rat" hides that "rating" comes from "rate").
 */
export const verbs: ReadonlySet<string> = new Set(
  `
abandon abate abbreviate abort abrade absorb abstract abut accelerate accentuate accept access accommodate accompany accomplish accord
account accrue accumulate achieve acid acidify acknowledge acquire act activate actuate adapt add address adhere adjoin adjust administer admit
adopt adsorb advance advertise advise affect affirm affix agglomerate aggregate agitate agree aid aim air alarm alert align allocate
allot allow alloy alter alternate amass amend amplify analyse analyze anchor animate anneal annotate announce anodize answer anticipate
appear append apply appoint appraise approach approve approximate arc arch argue arise arm arrange arrest arrive articulate ascend
ascertain ask aspirate assay assemble assert assess assign assist associate assume assure attach attack attain attempt attend attenuate
attract attribute audit augment authenticate author authorise authorize automate avert avoid await award
back backup bake balance band bang bank bar base bathe batter beam bear beat become begin behave bend benefit bevel bias bid bill bind bite
blank blast blaze bleach bleed blend blink block blow blur board boil bolt bond book boost boot bore borrow bounce bound bow box brace bracket
braid brake branch brand braze break breathe breed brew bridge brighten bring broadcast broaden browse brush bubble buckle buffer build bulge
bump bundle burn burst bury bus butt button buy bypass
cache calculate calibrate call cancel cap capture carbonize care carry cart carve cascade cast catalyze catch categorize cater cause cease
cement center centralize centre centrifuge certify chain challenge chamfer change channel characterise characterize charge chart chase check
chill chip chlorinate choke choose chop circulate circumscribe circumvent cite claim clamp clarify clasp classify clean cleanse clear cleave
click climb cling clip clock clog clone close clot cluster co-operate coagulate coat code coil coincide collapse collate collect collide
collimate color colour combine combust come command commence comment commit communicate compact compare compensate compete compile complain
complement complete complicate comply compose compound compress comprise compute conceal concentrate conclude condense condition conduct confer
configure confine confirm conflict conform confront confuse connect consent conserve consider consist consolidate constitute constrain
constrict construct consult consume contact contain contaminate continue contour contract contradict contrast contribute control convene
converge converse convert convey cook cool cooperate coordinate cope copy correct correlate correspond corrode corrupt cost count counter
counteract counterbalance couple course cover crack cram crash crawl create creep crimp crop cross crosslink crouch crush cry crystallise
crystallize cull cultivate cure curl curve cushion customize cut cycle
damage dampen date deactivate deal debit debug decant decay decelerate decide decipher declare decline decode decompose decompress decorate
decouple decrease decrement decrypt dedicate deduce deduct deem deepen default defeat defer define deflate deflect deform degas degenerate
degrade dehydrate delay delegate delete delimit delineate deliver demand demodulate demonstrate demultiplex denature denote deny depart depend
depict deplete deploy depolarize deposit depress derive descend describe deserve design designate desire desorb destroy detach detail detect
deter deteriorate determine develop deviate devise diagnose dial dictate die differ differentiate diffract diffuse dig digest digitise digitize
dilate dilute diminish dip direct disable disagree disappear disassemble discard discern discharge disclose disconnect discontinue discount
discover discriminate discuss disengage disinfect dislodge dismantle dismiss dismount dispatch dispense disperse displace display dispose
disregard disrupt dissipate dissociate dissolve distill distinguish distort distribute disturb dither dive diverge divert divide dock document
dope dose double download drag drain draw dress drift drill drink drip drive drop drown dry dump duplicate dust dwell dye
earn ease eat echo edit educate effect effectuate eject elaborate elapse electroplate elevate elicit eliminate elongate elute emanate embed
embody emboss embrace emerge emit emphasize employ empty emulate emulsify enable encapsulate encase encipher encircle enclose encode encompass
encounter encourage encrypt end endorse endure energise energize enforce engage engrave enhance enjoy enlarge enqueue enrich enrol ensure enter
entertain entitle entrain entrap entrust enumerate envelop envisage envision equal equalise equalize equilibrate equip erase erect erode escape
establish esterify estimate etch evacuate evade evaluate evaporate even evoke evolve exaggerate examine exceed exchange excite exclude execute
exemplify exercise exert exhaust exhibit exist exit expand expect expedite expel experience experiment expire explain exploit explore export
expose express extend extinguish extract extrapolate extrude
fabricate face facilitate factor fade fail fall familiarize fan fasten fault favor favour feature feed feel ferment fetch fight file fill filter
finalize find finish fire fit fix flag flame flange flank flap flare flash flatten flex flip float flock flood flow fluctuate fluidize fluoresce
flush flutter fly foam focus fold follow force forecast foresee forge forget form format formulate forward foster foul fracture fragment frame
freeze fulfil fulfill function furnish fuse
gain galvanize gamble gate gather gauge gel generalize generate get gimbal give glaze glide glow glue govern grab grade graft grant graph grasp
grate greet grind grip groove ground group grow guarantee guard guess guide
halt hammer hand handle hang happen harden harm harness harvest hash hasten have head heal hear heat heighten help hide highlight hinder hinge
hire hit hoist hold hollow homogenize honor hook host house hover humidify hybridize hydrate hydrogenate hydrolyze hypothesize
identify idle ignite ignore illuminate illustrate image imagine imbed imbibe imitate immerse immobilize impact impair impart impede impel
impinge implant implement imply import impose impregnate imprint improve incline include incorporate increase increment incubate incur index
indicate individualize induce infect infer infiltrate inflate influence inform infuse ingest inhabit inhale inherit inhibit initialise
initialize initiate inject ink innovate inoculate input inquire inscribe insert inspect inspire install instantiate institute instruct insulate
insure integrate intend intensify interact intercept interchange interconnect interest interface interfere interleave interlock intermix
interpolate interpose interpret interrogate interrupt intersect intersperse intertwine intervene interweave introduce inventory invent invert
investigate invite invoke involve iodinate ionize irradiate isolate issue itemize iterate
jam jet join judge jump justify
keep key kick kill knead knit knock know knurl
label lack laminate land lap lase last latch laugh launch lay layer leach lead leak lean learn lease leave lend lengthen lessen let level
leverage liberate license lie lift light lighten limit line linearize link liquefy list listen live load localize locate lock log look loop
loosen lose love lower lubricate lyse
machine magnetize magnify mail maintain make manage mandate maneuver manifest manipulate manoeuvre manufacture map march mark market mask
match mate maximise maximize mean measure meet melt memorize mention merge mesh metallize meter migrate mill mimic mine miniaturize minimise minimize
mirror misalign miss mistake mitigate mix model moderate modernize modify modulate moisten mold monitor motivate mould mount move multicast
multiplex multiply mutate mute
name narrow navigate near necessitate need negate neglect negotiate nest neutralise neutralize nitrate normalise normalize notch note notice
notify nucleate number
obey object obscure observe obstruct obtain obviate occlude occupy occur offer offset omit open operate oppose optimise optimize orbit order
organise organize orient orientate originate oscillate outline output outweigh overcome overflow overhang overlap overlay overlie overload
override oversee overwrite own oxidise oxidize oxygenate
pace pack package pad page paint pair panic parallel parse part partake participate partition pass passivate paste patch patent pattern pause pave
pay peak peel penetrate perceive percolate perforate perform permeate permit persist pertain phase photograph phosphorylate pick pierce pile
pin pinch pipe pitch pivot place plan plant plasticize plate play plot plug plunge point poison poke polarize polish poll pollute polymerise
polymerize pool populate port portray pose position possess post postpone pour power practice practise pre-heat precede precipitate preclude
precondition predefine predetermine predict prefer preheat preload prepare preprocess prescribe present preserve preset press pressurise
pressurize presume prevail prevent price prime print prioritize privilege proceed process procure produce program programme progress prohibit
project prolong promise promote prompt propagate propel propose protect protrude prove provide provision prune publish pull pulsate pulse
pulverize pump punch purchase purge purify pursue push put
qualify quantify quantize quench query question queue quit
race radiate raise randomize range rank reach react reactivate read realign realise realize rearrange reason reassemble reassign rebuild recall
recede receive recess recharge recirculate recite reclaim recognise recognize recoil recombine recommend reconcile reconfigure reconstitute
reconstruct record recover recreate recruit rectify recur recycle redirect reduce reel refer refill refine reflect reform refract refresh
refrigerate refund refuse regard regenerate register regress regulate rehydrate reinforce reinsert reject relate relax relay release relieve
relocate rely remain remark remedy remember remind remove rename render renew rent reorder repair repeat repel replace replenish replicate
reply report represent reproduce request require rescue research resemble reserve reset reside resist resolve resonate resort respect respond
rest restart restore restrain restrict result resume retain retard retract retrieve retry return reuse reveal reverse revert review revise
revolve reward rewind rewrite ride ring rinse rise rivet roam rock roll rotate round rout route rub ruin rule run rupture rush
sacrifice safeguard sample sanitize satisfy saturate save say scale scan scatter schedule score scramble scrap scratch screen screw scroll scrub
seal search season seat secrete section secure see seed seek segment segregate seize select self-align sell send sense sensitize separate
sequence serialize serve service set settle sever shade shake shape share sharpen shatter shave shear shed shelter shield shift shine ship shock
shoot shorten shoulder show shred shrink shroud shunt shut sift sign signal signify silence silver simplify simulate sinter siphon sit situate
size sketch skew skip slam slave sleep slice slide slip slit slope slot slow smooth snap soak soften solder solicit solidify solubilize solve
sort sound space span spark spawn speak specialize specify speed spell spend spill spin splice split spoil spot spray spread spring sputter
square squeeze stabilise stabilize stack staff stage stagger stain stamp stand standardize staple start starve state station stay steam steer
stem step sterilise sterilize stick stiffen still stimulate stir stitch stop store straighten strain strand strap stream strengthen stress
stretch strike string strip strive stroke structure study subdivide subject sublimate submerge submit subscribe subsist substantiate substitute
subtract succeed suck suffer suffice suggest suit sum summarise summarize supersede supervise supplement supply support suppose suppress surface
surpass surround survey survive suspect suspend sustain swap sweep swell swim swing switch swivel symbolize synchronise synchronize synthesise
synthesize
tab tabulate tag tail tailor take talk tamper tank tap taper target task taste teach tear tell tempt tend tension terminate test tether thank
thaw thicken thin think thread threaten throttle throw thrust tie tighten tilt time tint tip toggle tolerate top torque total touch trace track
trade train transact transcribe transduce transect transfect transfer transform transition translate transmit transport transpose trap travel
traverse treat trial trickle trigger trim triple trouble truncate trust try tumble tune turn twist type
undergo underlie understand undertake unfold unify unite unload unlock unmount unplug unwind update upgrade uphold upload urge use utilise utilize
vaccinate validate valuate value vaporise vaporize vary vent ventilate verify vibrate view violate visit visualise visualize void volatilize
vote vulcanize
wait wake walk want warm warn warp warrant wash waste watch water wave weaken wear weave wedge weigh weld wet whip widen wind wipe wire wish
withdraw withhold withstand witness work worry wrap write
xerograph yield zero zip zoom
`
    .trim()
    .split(/\s+/),
);

/** Verbs of several syllables that double their last letter ("transmitting"). Short ones ("stopping") all do. */
export const stressedAtEnd: ReadonlySet<string> = new Set(
  `
abut admit allot begin commit confer control debug defer embed emit enrol entrap equip forget format fulfil imbed impel incur infer input
occur offset omit output overlap permit prefer preset program propel recur refer repel reset submit transfer transmit unplug
`
    .trim()
    .split(/\s+/),
);
