/** What the formula dialog offers to insert. `#0` takes in what is selected, `#?` is a place to fill. */
import type { FormulaKind } from './edit-formula.ts';

export interface FormulaPiece {
  readonly face: string;
  readonly label: string;
  readonly tex: string;
}

interface PieceGroup {
  readonly id: string;
  readonly pieces: readonly FormulaPiece[];
}

/**
 * Without a `tex` of its own a piece inserts its face, so the piece for ± puts that very character
 * into the formula.
 */
const piece = (face: string, label: string, tex = face): FormulaPiece => ({ face, label, tex });
/**
 * Pairs characters and labels by position, so both lists must change together. Each face has to be
 * a single code point, and no label may contain a comma with a space: "Yields, with conditions"
 * would become two labels here and shift the ones after it.
 */
const named = (faces: string, labels: string): FormulaPiece[] => labels.split(', ').map((label, at) => piece([...faces][at]!, label));

const fraction = piece('a⁄b', 'Fraction', '\\frac{#0}{#?}');
/**
 * Unlike `#0`, `#@` also takes in what stands before the caret when nothing is selected, so a
 * typed x becomes the base.
 */
const superscript = piece('xⁿ', 'Superscript', '#@^{#?}');
const subscript = piece('xₙ', 'Subscript', '#@_{#?}');
const both = piece('xₙᵐ', 'Subscript and superscript', '#@_{#?}^{#?}');

const structures = [
  fraction,
  superscript,
  subscript,
  both,
  piece('√', 'Square root', '\\sqrt{#0}'),
  piece('ⁿ√', 'Root', '\\sqrt[#?]{#0}'),
  piece('( )', 'Parentheses', '\\left(#0\\right)'),
  piece('[ ]', 'Brackets', '\\left[#0\\right]'),
  piece('| |', 'Absolute value', '\\left|#0\\right|'),
  piece('∑', 'Sum', '\\sum_{#?}^{#?}'),
  piece('∏', 'Product', '\\prod_{#?}^{#?}'),
  piece('∫', 'Integral', '\\int_{#?}^{#?}'),
  piece('lim', 'Limit', '\\lim_{#?}'),
  piece('x̄', 'Line above', '\\overline{#0}'),
  piece('x⃗', 'Vector', '\\vec{#0}'),
  piece('x̂', 'Hat', '\\hat{#0}'),
  piece('⋮⋮', 'Matrix', '\\begin{pmatrix}#? & #? \\\\ #? & #?\\end{pmatrix}'),
  piece('{ ⋮', 'Cases', '\\begin{cases}#? & #? \\\\ #? & #?\\end{cases}'),
];

const operators = named(
  '±×÷·≠≈≡≤≥≪≫∝∞∂∇∈∉⊂∪∩∀∃¬∧∨°',
  'Plus or minus, Times, Divided by, Dot, Not equal, Almost equal, Identical, Less or equal, Greater or equal, Much less, Much greater, Proportional, Infinity, Partial derivative, Nabla, Element of, Not an element of, Subset, Union, Intersection, For all, There is, Not, And, Or, Degree',
);

/**
 * Omicron is left out of both lists, so that xi is followed by pi in each.
 */
const greek = named(
  'αβγδεζηθικλμνξπρστυφχψωΓΔΘΛΞΠΣΦΨΩ',
  'alpha, beta, gamma, delta, epsilon, zeta, eta, theta, iota, kappa, lambda, mu, nu, xi, pi, rho, sigma, tau, upsilon, phi, chi, psi, omega, Gamma, Delta, Theta, Lambda, Xi, Pi, Sigma, Phi, Psi, Omega',
);

const arrows = named('→←↔⇒⇐⇔↑↓', 'Right arrow, Left arrow, Arrow both ways, Implies, Follows from, Equivalent, Up arrow, Down arrow');

/**
 * The space at the end of a command keeps a letter that follows from joining its name. In "Mass
 * number" the empty group carries the raised number, so that it belongs to the selected element
 * and not to the one before it.
 */
const reactions = [
  subscript,
  superscript,
  both,
  piece('ⁿX', 'Mass number', '{}^{#?}#0'),
  piece('→', 'Yields', '\\rightarrow '),
  piece('⇌', 'Equilibrium', '\\rightleftharpoons '),
  piece('→ᵀ', 'Yields, with conditions', '\\xrightarrow{#?}'),
  piece('↑', 'Gas', '\\uparrow '),
  piece('↓', 'Precipitate', '\\downarrow '),
  piece('+', 'Positive charge', '^{+}'),
  piece('−', 'Negative charge', '^{-}'),
  piece('·', 'Adduct', '\\cdot '),
  piece('≡', 'Triple bond', '\\equiv '),
  piece('Δ', 'Heat', '\\Delta '),
  fraction,
];

/**
 * The record needs an entry for each kind, so a new `FormulaKind` does not compile until it has
 * pieces here.
 */
export const formulaPieces: Readonly<Record<FormulaKind, readonly PieceGroup[]>> = {
  math: [
    { id: 'Structures', pieces: structures },
    { id: 'Operators', pieces: operators },
    { id: 'Greek', pieces: greek },
    { id: 'Arrows', pieces: arrows },
  ],
  chemistry: [
    { id: 'Reactions', pieces: reactions },
    { id: 'Greek', pieces: greek },
  ],
};
