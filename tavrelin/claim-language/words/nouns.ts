/** Nouns with plurals of their own. */

/** Singular and plural, looked up in order. */
export const irregularPlurals: readonly (readonly [singular: string, plural: string])[] = `
he they
she they
his theirs
hers theirs
its theirs
theirs theirs
himself themselves
herself themselves
themself themselves
i we
mine ours
myself ourselves
yourself yourselves
appendix appendices
criterion criteria
index indices
phenomenon phenomena
syllabus syllabi
fungus fungi
radius radii
thesis theses
analysis analyses
alumnus alumni
focus foci
crisis crises
diagnosis diagnoses
child children
foot feet
goose geese
man men
person people
tooth teeth
leaf leaves
loaf loaves
barracks barracks
deer deer
avocado avocados
database databases
epoch epochs
halo halos
move moves
narrative narratives
photo photos
rodeo rodeos
shoe shoes
sombrero sombreros
stomach stomachs
tornado tornados
tuxedo tuxedos
video videos
zero zeros
gas gases
quiz quizzes
sex sexes
sister-in-law sisters-in-law
mother-in-law mothers-in-law
daughter-in-law daughters-in-law
brother-in-law brothers-in-law
father-in-law fathers-in-law
son-in-law sons-in-law
`
  .trim()
  .split('\n')
  .map((row) => row.split(' ') as [string, string]);

/** The plural is the word itself. */
export const uncountableNouns: ReadonlySet<string> = new Set(
  `
advice aluminum arithmetic art asphalt attention baggage beauty beef bread business butter calm cash chaos cheese clay clothing coal
coffee concrete confusion copper cotton courage cream currency dancing dirt dust economics education electricity electronics energy
entertainment equipment evidence excitement fat flour food fuel furniture garbage glass gold grass gravity
happiness hardware hair health heat homework honesty honey humidity hydrogen ice information insurance intelligence iron jewelry
justice knowledge labor lightning linguistics literature luck luggage lumber machinery mail mathematics meat merchandise metallurgy milk
money mud music news nitrogen nylon oil optics oxygen paper patience petrol physics plastic poetry pollution power pressure progress rain
research rice rubber safety salt sand silver smoke snow soap software space speed steam steel sugar sunshine time thunder traffic
transportation water weather welding wheat wood wool zinc
ammonia cellulose helium kerosene leather methane platinum silicon silk sulfur titanium tungsten wildlife
baseball chess golf tennis
aircraft chassis fish hovercraft means moose salmon series sheep shrimp spacecraft species swine trout watercraft
celcius celsius fahrenheit hertz kelvin
`
    .trim()
    .split(/\s+/),
);
