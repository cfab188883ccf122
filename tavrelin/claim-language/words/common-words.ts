/** Common words of specifications that would be misread by their endings or taken for nouns. */
import type { PosTagKey } from '../pos-tags.ts';

/**
 * Each tag has one text of words parted by white space, not an array. Most texts start with a line
 * break and an indent, so splitting them without a trim gives an empty first word. "supply" shows
 * the need: it ends like an adverb but is a noun. The forms of a verb are entered one by one:
 * "accomplishes" stands under VBZ without "accomplish" under VBP. A word may stand under two tags,
 * as "put" and "overcome" do under VBP and VBN, so whoever keeps one tag per word depends on the
 * order of the keys.
 */
export const commonWords: Readonly<Partial<Record<PosTagKey, string>>> = {
  NN: `
    accessory additive adhesive agent aggregate animal attribute bearing cable casting clamping client coating collar concentrate content
    counter coupling credential crystal current damper derivative detent detergent differential directory drawing event extent fitting
    fluorescent graphic grating grid hinge history housing inlet insert intent interior inventory journal key laboratory lens library lighting
    liquid logic manual master material maximum metal metering minimum motor mounting nitrate object opening packing parent patent patient
    pedal pedestal pillar plastic portal potential purpose radical reagent recipient recording repository reward ring rotor routing sealing
    setting sludge solid solvent spiral spring state steering stent string subject substrate supply syringe table terminal times
    token tool trajectory trial trough value variable variant vector vegetables wiring winding`,
  VBP: `
    accept achieve accommodate adhere affect agree allow appear apply arise assist assume attain avoid be become begin belong bring calculate
    choose circulate combine communicate compare complete comply compress compute configure confirm connect consider consist constitute contain
    continue convert convey correspond create deliver depend derive describe determine differ disclose discover distribute do eliminate
    embody emit employ enable encode ensure enter establish evaluate examine exceed exist expand explain extend extract facilitate fill find
    follow generate get give grow happen hold identify illustrate implement imply improve include indicate inform inhibit install interact
    interfere introduce involve keep know lie locate lose maintain make manage meet modify move obtain occur omit operate originate overcome
    overlap perform permit pertain possess predict preserve prevent produce propagate protect prove provide pursue put raise reach receive
    recognize recover reduce refer regulate reinforce reject relate rely remain remove render replace represent require reside resolve restore
    restrict retain retrieve reveal select send serve settle show solve specify suffer suggest surround sustain take tell tend
    transform translate transmit travel understand utilize vary verify withstand write yield`,
  VBZ: `
    accepts accommodates accomplishes achieves acquires adapts adheres adopts affects agrees allows appears applies arises ascertains assigns
    assists assumes attains avoids becomes begins believes belongs brings calculates causes communicates compares completes complies computes
    conforms connects considers consists constitutes contains continues converts conveys corresponds creates decides decreases defines delivers
    demonstrates denotes depends depicts derives describes detects determines develops differs directs discards discloses discovers dissolves
    distributes divides does eliminates emits employs enables encodes encounters ensures enters establishes evaluates examines exceeds exhibits
    exists expands explains extends extracts facilitates falls follows forms generates gives goes governs grows happens holds identifies
    illustrates implements implies improves increases indicates inhibits initiates inserts instructs interacts interferes introduces invokes
    involves keeps knows lies maintains makes manages meets modifies moves obtains occurs operates originates overcomes overlaps performs
    permits pertains possesses predicts prevents proceeds produces prompts propagates protects provides raises reaches receives recognizes
    reduces refers regulates relates relies remains removes renders replaces represents requires resides responds restricts retains retrieves
    returns reveals satisfies selects sends separates serves shows solves specifies suggests surrounds takes tells tends transforms
    transmits travels turns updates uses utilizes varies verifies withstands writes yields`,
  VBN: `
    bound broken brought built caught chosen done drawn driven fed felt found gone gotten grown heard held hidden kept laid lost made meant
    overcome paid put sent sold sought spent stuck struck taken taught thrown told torn understood withdrawn wound woven worn written`,
  INN: `over toward underneath alongside atop beneath`,
  RB: `accordingly even fully furthermore less likewise mainly merely mostly nearly only partly respectively similarly simply solely usually well`,
};
