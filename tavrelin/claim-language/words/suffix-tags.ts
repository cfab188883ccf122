/** Parts of speech by the last four letters of a word: only endings that would be read wrongly without them. */
import type { SuffixTags } from '../lexicon.ts';
import type { PosTagKey } from '../pos-tags.ts';

/**
 * Every entry has to be exactly four characters long, because a lookup by the last four letters
 * could not hit a longer or shorter one. Hyphens and digits count as letters: "-way" catches
 * "two-way", "t-in" catches "built-in" and "00th" catches "100th". So "equipment" is NN by "ment",
 * "generate" VB by "rate", "substantially" RB by "ally" and "associated" JJ by "ated", which means
 * that many participles in "ed" come out as adjectives. Near neighbours differ: "kely" is JJ for
 * "likely", but "gely" is RB for "largely". Before adding an ending, think of all the words that
 * share it, since one entry decides for them all.
 */
const endings: Readonly<Partial<Record<PosTagKey, string>>> = {
  NN: `
achy aker aler ammy amum anal anes argy arid asty ates athy ator atry bean bery bier bike bler brid cell cery chus cier cist city cker
cler cock coid cory dier dike dlar dler ects eens eker eler elia elid emum ends enes eory epsy eque ergy eria erid ermy esis esty eter
etry fery fier fler gery gist glar gler gnal gogy gory gsky hagy hens hery hier hler hole ichy idae iest iker iler ilid illa imum ines
iory ique kens kery kker kler lass lery lier lity lium lker ller logy lory lque mens ment mery mics mier mler mmal mory ndal nery ness
nier nism nium nker nnes noid nsky oker oler ommy omum opia opsy orse oses osis oxer path pens pier pike pist plar pler pomp pory psis
rapy rchy rens rian rics rier rist rker rler rmum rnes roid rque rral scal sean sery sics sier sker soid stem ster tegy tery tics tier
tion tler toma tree ttal tzky uery uler ulid unit uppy urgy vens very vice vier vsky ware weed wker wler wort yche yism yist yler ylid
ylus ysis zens zier zler zoid
`,
  JJ: `
-cut -day -end -fed -led -low -off -old -one -red -set -six -ten -top -two -way 00th 20th abic able aced acic aded adic afty aged agey
agic ainy aked aled alic amed amic anar aned anic anly aped ared asal asic ated atey atic aved awed awny axal axed axic ayed azed bbed
bbly bent bial bled born bred btle cave cere chal ched chic cial cive cked cled clic cose cret cted ctic cued cund d-on d-up daic dded
dden dern dful dged dial died dish dled dric dued eady eamy easy ebic eded edic eedy eefy eeny eepy eezy efic eful egal eged eldy eled
elic emed emic emly ened enic ensy enth epid ered eric eted etic etid eval eved ewed exal exed eyan eyed fely ffed fied fled free fted
ftig full geal gged ggly ghed ghty gial gile gish gned gnic gued haic heic hewn hful hial hied hiny hmic hnic hoed hoic holy hted iant
ibed ible ical iced icey ided idic ieth iffy ific ifid ifty iful igid iked iled ilic ilty imed inct ined iney inic inor iose ired iric
irty ised ited itic ived ivil ixed ized kely kety kian kish kled lced lded leak lear lert less lful lgic lial liar lied like lked lled
llic lmed lorn lown lowy lted ltic ltra lued lved lvic lxxx mall mbed mbic mmed mned mose mped mpic n-on nced ncut nded ndid neal near
neic nept nert newy nged ngry nial nied nile nked nken nkly nlit nned nnic nown nsed nsic nted ntic nued nvex nwed nzed oamy oaty obal
obed obic oded odic odly odox oeal oeic ofed ogic ogus oilt oing oisy oked oken olal oled olic omed omic oned onic oody oomy oopy oosy
opal oped opey opic ored oric orny orty osed osey oted otic otor oupy ousy oved oven owed owsy owzy oxed oxic oyal oyed ozen paid pely
perb phal phic pied pish pled pped psed pted ptic raic rarm rary rbed rced rded rdid real rewd rfed rful rged rgic rial rimy ring rior
rked rled rmed rmic rned roic roof rped rpic rpid rred rsed rted rtum rued rung rupy rved rven saic seen sewn sful shed shod siac sial
sick sile siny sive sked smic sold sped ssed sted stic sung t-in taic teal teed tful thed thic tial tied tile ting tish tive tled told
tood tred tric tted tuck tund twar uant uasi uave ubed ubic uced ucid uded uent uffy ugal uged ughy uial uick uicy uled ulic uman umed
umid unar unct unny upal urdy ured uric urly urnt used uted utic vial viii vile vish vout wded weet wept wful wide wish wled wned worn
xact xial xiii xile xvii xxii xxiv xxvi xxxv yant yful yish ylic ymed ymic ypal yped ypic yric ytic yzed zian zied zled zoic zzed zzly
`,
  VB: `
-dye -fry alue arry arve athe bind bmit bute cate ccur cede ceed cend cise cize ckon cupy cuss cute dain dapt dise dize dmit draw duce
each eact earn eave edit efer eive eize elop epay epen erve esce feed fend fess fill firm fute gest ggle gise gize grow hack helm hend
hink hise hize hoot hten iate ieve immy inge inue isfy ject join jure just laim lead lect lign lise lize lude lyse lyze mble mend mise
mize mmit mode mote mpel muse nact ncur nect nfer nise nize olve orge osit othe ouch pare pate pear pell pend pire ploy poil pply pret
pugn pute ract rate rawl reat ribe rict rike rise rken roil rove ruct rude rupt sate sect sent sert sess shen sise sist smit sorb sten
sume tach tate tect tend tify tise tize tort trew turb uade uate udge uild uire uize ulge unce unge uote vade vail vate vene vert vest
vide vise vive vize voke vote wine wrap xert
`,
  RB: `
ably aily ally aply atim ayly bily cely chly cily dely dily edly ehow eply exly ffly fily from gely ghly gily hily hyly ibly icly imes
imly inda kily lely lmly mely much nely ngly nily ntly obly omly oors owly pily reby rely reof reto rily rmly rply ruly ryly sely shly
sily ssly tely tily ubly uely ugly upra usly vely vily ward ways what wise with yhow yond zily
`,
};

/**
 * Turns the texts inside out, from tag to endings into ending to tag, once when the module loads;
 * "ment" under NN becomes the pair "ment", "NN". The trim matters because each text starts and
 * ends with a line break, and without it the split would add an empty string as a key. flatMap
 * removes one level of nesting only, so the pairs stay whole for the Map. If an ending stood under
 * two tags, the later row would win, in the order NN, JJ, VB, RB. Object.entries widens the keys
 * to string, hence the cast, and "as const" keeps each pair a tuple instead of a plain array.
 */
export const suffixTags: SuffixTags = new Map(
  Object.entries(endings).flatMap(([tag, texts]) =>
    texts
      .trim()
      .split(/\s+/)
      .map((ending) => [ending, tag as PosTagKey] as const),
  ),
);
