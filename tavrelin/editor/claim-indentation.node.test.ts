import { expect, test } from 'vitest';
import { computeClaimIndentation } from './claim-indentation.ts';

test.each<[string, number[]]>([
  ['a frame comprising:|a first rail;|a second rail; and|a crossbar;|a motor.', [0, 1, 1, 1, 0]],
  ['a valve;|a spring; and|a seat,|wherein the seat is ceramic,|wherein it is round.', [0, 0, 0, 0, 0]],
  ['x comprising:|a; and|b comprising:|c; and|d, and|e.', [0, 1, 1, 2, 2, 0]],
  ['one:|two:|three:|four.', [0, 1, 2, 3]],
  ['', [0]],
])('the clauses %s stand at %j', (clauses, levels) => expect(computeClaimIndentation(clauses.split('|'))).toEqual(levels));
