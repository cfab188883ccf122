/*
 * Checks how claim text is read as a method: which words open a step, whether a preamble names a
 * method or a product, and where the preamble ends. Each table feeds plain strings to one
 * function, so the cases need no document and don't depend on each other. A change to one of the
 * word lists in the tested code can shift several rows at once, as the rules for finding steps
 * work on the same words.
 */
import { expect, test } from 'vitest';
import { claimKindOf, findSteps, splitIndependentClaim } from './method-steps.ts';

// The second string holds the opening words in order, and is empty where no step may be found. In
// "obtaining, at one or more processors, training data;" the words between the commas are an
// insertion after a verb, so "training" opens nothing.
test.each([
  ['A method of operating a valve, the method comprising:', ''],
  ['receiving a signal from a sensor;', 'receiving'],
  ['(b) closing the valve; and', 'closing'],
  ['and, in response to the signal, closing the valve.', 'closing'],
  ['automatically closing the valve and reporting the closure;', 'closing reporting'],
  ['sending the value by coding and compressing the value;', 'sending'],
  ['receiving a request from a device having a display, the request indicating a page;', 'receiving'],
  ['wherein closing the valve comprises turning a spindle.', ''],
  ['The method of claim 1, further comprising storing the signal.', 'storing'],
  ['The method of claim 1, further comprising the step of storing the signal.', 'storing'],
  ['The method of claim 1, wherein the valve is closed, and further comprising opening the valve.', 'opening'],
  ['sending a message using a processor executing code, storing the message;', 'sending storing'],
  ['A method comprising: (a) mixing water with (b) lime; and (b) heating the water;', 'mixing heating'],
  ['obtaining, at one or more processors, training data;', 'obtaining'],
  ['receiving, storing, and sending a message;', 'receiving storing sending'],
  ['filtering an image, including removing noise, sharpening edges and adjusting the contrast;', 'filtering'],
  ['causing display of a list, the list indicating an order;', 'causing'],
  ['if it is hot, sending a warning, otherwise storing the value, causing the lamp to glow;', 'sending storing'],
  ['A method comprising receiving a signal; filtering the signal; and storing the signal.', 'receiving filtering storing'],
])('the steps of "%s" begin with "%s"', (text, steps) => {
  // Cuts the words out of the text by their offsets, so a right word with a wrong place fails too.
  expect(
    findSteps(text)
      .map(({ normalised, offset }) => text.slice(offset, offset + normalised.length))
      .join(' '),
  ).toBe(steps);
});

test.each([
  ['A computer-implemented method for closing a valve', 'method'],
  ['In a network, a process comprising:', 'method'],
  ['The method of claim 1', 'method'],
  ['A process chamber comprising a lid', 'product'],
  ['A device configured to perform the method of claim 1', 'product'],
])('"%s" is a %s', (text, kind) => expect(claimKindOf(text)).toBe(kind));

// In the third row the first "comprising" is followed by "a valve", neither a colon nor a verb in
// "ing", so the split falls at the second one.
test.each([
  ['A method, comprising the steps of:', ['A method, comprising the steps of', ':', '']],
  ['A method comprising storing a value.', ['A method comprising', ' ', 'storing a value.']],
  [
    'A method of operating a system comprising a valve, the method comprising: closing it.',
    ['A method of operating a system comprising a valve, the method comprising', ': ', 'closing it.'],
  ],
  ['A method of closing a valve, wherein it turns.', null],
])('"%s" is split into %j', (text, parts) => expect(splitIndependentClaim(text)).toEqual(parts));
