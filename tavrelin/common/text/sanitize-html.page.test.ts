/*
 * Runs the sanitiser on markup that must come out unchanged and on markup that must lose parts. No
 * text here is mere words or one paragraph of them, so none is returned by the shortcut for such
 * texts.
 */
import { expect, test } from 'vitest';
import { sanitizeHtml } from './sanitize-html.ts';

/**
 * Markers with `data-type` survive, even one inside another, because they are renamed while the
 * cleaning runs and get their name back at their end element.
 */
const KEPT = [
  '<p>a <strong>b</strong><issue-start name="1:103"></issue-start>c<issue-end name="1:103"></issue-end></p>',
  '<p data-comment-start-before="t1">x<suggestion-start name="insertion:1:me" suggestion-type="insertion"></suggestion-start></p>',
  '<p><marker data-type="comment" data-id="1">a <marker data-type="x">b</marker> c</marker> d</p>',
  '<p><img data-src-hash="abc" src="data:image/png;base64,AAAA"></p>',
  '<svg><use href="#shape"></use></svg>',
  '<img data-block-mathml="&lt;math&gt;&lt;mi&gt;x&lt;/mi&gt;&lt;/math&gt;" src="data:image/svg+xml;base64,AA==">',
];

/**
 * A `marker` without `data-type` is not renamed and goes with its text, while an unknown element
 * such as `cb` leaves its content behind. An `annotation` takes its content along, or "x^2" would
 * be read beside the formula. A `use` may point only into its own document.
 */
const CLEANED: [dirty: string, clean: string][] = [
  ['<p onclick="run()">a<script>run()</script><img src="x" onerror="run()"></p>', '<p>a<img src="x"></p>'],
  ['<a href="javascript:run()">a</a><iframe src="x"></iframe><o:p>b</o:p>', '<a>a</a>b'],
  ['<marker data-type="x" onclick="run()">a<script>run()</script></marker>', '<marker data-type="x">a</marker>'],
  ['<p><marker>plain</marker><cb>x</cb></p>', '<p>x</p>'],
  ['<svg><use href="https://example.org/x.svg#a"></use><use xlink:href="data:x"></use></svg>', '<svg><use></use><use></use></svg>'],
  ['<math><semantics><mi>x</mi><annotation>x^2</annotation></semantics></math>', '<math><mi>x</mi></math>'],
  ['<b><i>a</b>c', '<b><i>a</i></b><i>c</i>'],
];

test.each(KEPT)('keeps %s', (html) => expect(sanitizeHtml(html)).toBe(html));
test.each(CLEANED)('cleans %s', (dirty, clean) => expect(sanitizeHtml(dirty)).toBe(clean));
