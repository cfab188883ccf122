import { expect, test } from 'vitest';
import { getClaimSubject } from './claim-subject.ts';

test.each([
  ['A wireless communication system comprising:', 'wireless communication system'],
  ['A method for processing data in a network', 'method'],
  ['A non-transitory computer-readable storage medium storing instructions', 'non-transitory computer-readable storage medium'],
  ['An apparatus, having a frame, comprising', 'apparatus'],
  ['A pair of skis, comprising a binding', 'pair of skis'],
  ['A light emitting diode (LED) device', 'LED device'],
  ['In a pump, the rotor housing comprising', 'rotor housing'],
  ['An improved multi-stage rotary vane pump assembly comprising', 'rotary vane pump assembly'],
  ['A fluid coupling (10) comprising: a lid (12)', 'fluid coupling'],
  ['One or more non-transitory computer-readable media storing instructions', 'non-transitory computer-readable media'],
  ['A pump that includes a lid', 'pump'],
  ['An isolated nucleic acid molecule encoding a polypeptide', 'isolated nucleic acid molecule'],
  ['The improvement comprising a lid', 'improvement'],
  ['1. The widget', '1'],
  ['System', 'system'],
  [' ', 'thing'],
])('"%s" is about "%s"', (text, subject) => expect(getClaimSubject(text)).toBe(subject));

test('a long text is read at once', () => {
  const began = performance.now();
  getClaimSubject('a'.repeat(200_000));
  getClaimSubject('a-, '.repeat(50_000));
  expect(performance.now() - began).toBeLessThan(500);
});
