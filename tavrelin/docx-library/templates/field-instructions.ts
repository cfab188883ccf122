/** What a Word field says: the value it shows, or the condition that chooses between two texts. */
import { formatFieldValue, type FieldFormat } from './field-format.ts';
import { ooxmlLibraryConfig } from '../package/library-config.ts';

/** By field name. A missing or null value is no value. */
export type FieldValues = Readonly<Record<string, unknown>>;

export interface InstructionExpression {
  readonly text: string;
  readonly quoted: boolean;
}

interface Evaluable {
  evaluate(values: FieldValues): string;
}

export type FieldInstruction = Evaluable &
  (
    | { readonly type: 'unknown' }
    | { readonly type: 'variable'; readonly fieldName: string; readonly format: FieldFormat }
    | {
        readonly type: 'if';
        readonly exp1: InstructionExpression;
        readonly cond: (left: string, right: string) => boolean;
        readonly exp2: InstructionExpression;
        readonly ifVal: InstructionExpression;
        readonly elseVal: InstructionExpression;
        readonly format: FieldFormat;
      }
  );

const unknown: FieldInstruction = { type: 'unknown', evaluate: () => '' };

/** Sides that begin with no number are neither greater nor smaller. */
const conditions: Readonly<Record<string, (left: string, right: string) => boolean>> = {
  '=': (left, right) => left === right,
  '<>': (left, right) => left !== right,
  '>': (left, right) => parseInt(left, 10) > parseInt(right, 10),
  '<': (left, right) => parseInt(left, 10) < parseInt(right, 10),
};

/** Shown where a value is missing. */
const BLANK = '________';

/** Never fails: what cannot be read is logged and evaluates to nothing. */
export function parseInstruction(instruction: string): FieldInstruction {
  const log = (message: string) => {
    ooxmlLibraryConfig.logger(message);
    return unknown;
  };
  const tokens: InstructionExpression[] = Array.from(instruction.matchAll(/"([^"]*)"|[^\s"]+/g), (match) => ({
    text: match[1] ?? match[0],
    quoted: match[1] !== undefined,
  }));
  const format = takeSwitches(tokens, instruction);
  const [code, ...args] = tokens;
  if (!code || code.quoted) return log(`Can't parse instruction text: ${instruction}`);

  if (code.text === 'MERGEFIELD' || code.text === 'DOCVARIABLE') {
    const fieldName = args[0]?.text;
    if (fieldName === undefined) return log(`Not enough arguments for ${code.text}: ${instruction}`);
    return { type: 'variable', fieldName, format, evaluate: (values) => formatFieldValue(readValue(values, fieldName), format) || BLANK };
  }
  if (code.text !== 'IF') return unknown;
  const [exp1, operator, exp2, ifVal, elseVal = { text: '', quoted: true }] = args;
  if (!exp1 || !operator || !exp2 || !ifVal) return log(`Not enough arguments for IF: ${instruction}`);
  if (!Object.hasOwn(conditions, operator.text)) return log(`Unrecognized condition in if statement: ${operator.text}`);
  const cond = conditions[operator.text]!;
  return {
    type: 'if',
    exp1,
    cond,
    exp2,
    ifVal,
    elseVal,
    format,
    evaluate: (values) =>
      formatFieldValue(evaluate(cond(evaluate(exp1, values), evaluate(exp2, values)) ? ifVal : elseVal, values), format),
  };
}

/** With other instructions in it, between braces: `IF {MERGEFIELD numPendingClaims} > 1 "are" "is"`. */
export function evaluateInstruction(instruction: string, values: FieldValues): string {
  const [inner, text] = /\{([^{}]*)\}/.exec(instruction) ?? [];
  if (inner === undefined) return parseInstruction(instruction).evaluate(values);
  const at = instruction.indexOf(inner);
  const before = instruction.slice(0, at);
  const value = asOperand(before, parseInstruction(text!).evaluate(values));
  return evaluateInstruction(before + value + instruction.slice(at + inner.length), values);
}

/** A value is a text there, in quotation marks of its own unless it stands between some. */
export function asOperand(before: string, value: string): string {
  const text = value.replaceAll(/["{}]/g, (sign) => (sign === '"' ? '”' : ''));
  return before.split('"').length % 2 ? `"${text}"` : text;
}

/** Switches stand at the end, each with one argument. Of two of a kind the first counts. */
function takeSwitches(tokens: InstructionExpression[], instruction: string): FieldFormat {
  const format: { text: string | undefined; date: string | undefined } = { text: undefined, date: undefined };
  while (tokens.length >= 2) {
    const [name, argument] = tokens.slice(-2) as [InstructionExpression, InstructionExpression];
    if (name.quoted) break;
    if (name.text === '\\*') format.text = argument.text;
    else if (name.text === '\\@') format.date = argument.text;
    else if (name.text === '\\#') ooxmlLibraryConfig.logger(`Number formatting not supported yet, ignoring in: ${instruction}`);
    else break;
    tokens.length -= 2;
  }
  return format;
}

/** Unquoted text that is no number names a value. */
const evaluate = ({ text, quoted }: InstructionExpression, values: FieldValues): string =>
  quoted || /^\d+$/.test(text) ? text : readValue(values, text);

const readValue = (values: FieldValues, name: string): string =>
  Object.hasOwn(values, name) && values[name] !== null && values[name] !== undefined ? String(values[name]) : '';
