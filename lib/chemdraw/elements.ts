/** The chemical elements by their numbers, and how many hydrogens an atom carries that nobody draws. */
const SYMBOLS =
  'H He Li Be B C N O F Ne Na Mg Al Si P S Cl Ar K Ca Sc Ti V Cr Mn Fe Co Ni Cu Zn Ga Ge As Se Br Kr Rb Sr Y Zr Nb Mo Tc Ru Rh Pd Ag Cd In Sn Sb Te I Xe Cs Ba La Ce Pr Nd Pm Sm Eu Gd Tb Dy Ho Er Tm Yb Lu Hf Ta W Re Os Ir Pt Au Hg Tl Pb Bi Po At Rn'.split(
    ' ',
  );

const valences: Readonly<Record<string, readonly number[]>> = {
  B: [3], C: [4], N: [3, 5], O: [2], F: [1], Si: [4], P: [3, 5], S: [2, 4, 6], Cl: [1], Se: [2], Br: [1], I: [1],
}; // prettier-ignore

export const symbolOf = (number: number): string => SYMBOLS[number - 1] ?? '?';
/** 0 for what is no element. */
export const atomicNumber = (symbol: string): number => SYMBOLS.indexOf(symbol) + 1;

export function impliedHydrogens(number: number, bondOrders: number): number {
  const valence = valences[symbolOf(number)]?.find((each) => each >= bondOrders);
  return valence === undefined ? 0 : Math.floor(valence - bondOrders);
}
