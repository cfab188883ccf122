/** Verbs whose forms the rules would get wrong. A word that stands in several rows belongs to the first. */

/** Infinitive, present, past, gerund and participle; where the participle is missing, the gerund stands for it. */
export const irregularVerbs: readonly (readonly string[])[] = `
be is was being been
have has had having had
do does did doing done
go goes went going gone
find finds found finding found
arise arises arose arising arisen
awake awakes awoke awaking awoken
bear bears bore bearing borne
beat beats beat beating beaten
become becomes became becoming become
begin begins began beginning begun
bend bends bent bending bent
bind binds bound binding bound
bite bites bit biting bitten
bleed bleeds bled bleeding bled
blow blows blew blowing blown
break breaks broke breaking broken
breed breeds bred breeding bred
bring brings brought bringing brought
broadcast broadcasts broadcast broadcasting broadcast
build builds built building built
burst bursts burst bursting burst
buy buys bought buying bought
catch catches caught catching caught
choose chooses chose choosing chosen
cling clings clung clinging clung
come comes came coming come
cost costs cost costing cost
creep creeps crept creeping crept
cut cuts cut cutting cut
deal deals dealt dealing dealt
dig digs dug digging dug
draw draws drew drawing drawn
drink drinks drank drinking drunk
drive drives drove driving driven
eat eats ate eating eaten
fall falls fell falling fallen
feed feeds fed feeding fed
feel feels felt feeling felt
fight fights fought fighting fought
fly flies flew flying flown
forbid forbids forbade forbidding forbidden
forget forgets forgot forgetting forgotten
freeze freezes froze freezing frozen
get gets got getting gotten
give gives gave giving given
grind grinds ground grinding ground
grow grows grew growing grown
hang hangs hung hanging hung
hear hears heard hearing heard
hide hides hid hiding hidden
hit hits hit hitting hit
hold holds held holding held
hurt hurts hurt hurting hurt
keep keeps kept keeping kept
know knows knew knowing known
lay lays laid laying laid
lead leads led leading led
leave leaves left leaving left
lend lends lent lending lent
let lets let letting let
lie lies lay lying lain
light lights lit lighting lit
lose loses lost losing lost
make makes made making made
mean means meant meaning meant
meet meets met meeting met
override overrides overrode overriding overridden
overwrite overwrites overwrote overwriting overwritten
pay pays paid paying paid
put puts put putting put
quit quits quit quitting quit
read reads read reading read
ride rides rode riding ridden
ring rings rang ringing rung
rise rises rose rising risen
run runs ran running run
say says said saying said
see sees saw seeing seen
seek seeks sought seeking sought
sell sells sold selling sold
send sends sent sending sent
set sets set setting set
shake shakes shook shaking shaken
shine shines shone shining shone
shoot shoots shot shooting shot
shrink shrinks shrank shrinking shrunk
shut shuts shut shutting shut
sink sinks sank sinking sunk
sit sits sat sitting sat
slide slides slid sliding slid
speak speaks spoke speaking spoken
spend spends spent spending spent
spin spins spun spinning spun
split splits split splitting split
spread spreads spread spreading spread
spring springs sprang springing sprung
stand stands stood standing stood
stick sticks stuck sticking stuck
strike strikes struck striking struck
swing swings swung swinging swung
take takes took taking taken
teach teaches taught teaching taught
tear tears tore tearing torn
tell tells told telling told
think thinks thought thinking thought
throw throws threw throwing thrown
understand understands understood understanding understood
wear wears wore wearing worn
win wins won winning won
wind winds wound winding wound
withdraw withdraws withdrew withdrawing withdrawn
write writes wrote writing written
focus focuses focused focusing
tie ties tied tying
obey obeys obeyed obeying
ski skis skied skiing
boil boils boiled boiling
miss misses missed missing
act acts acted acting
compete competes competed competing
obtain obtains obtained obtaining
accept accepts accepted accepting
`
  .trim()
  .split('\n')
  .map((row) => row.split(' '));
