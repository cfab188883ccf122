import { expect, test } from 'vitest';
import { DOMArray } from './dom-array.ts';
import { htmlElement, parse } from './dom-nodes.ts';
import { newHtmlQuery, newXmlQuery } from './dom-query.ts';

const $ = () => newHtmlQuery('<ul id="a"><li>1</li><li class="x">2</li><li>3</li></ul><p>text</p>');
const root = '<w:root xmlns:w="urn:w"><w:a>1</w:a></w:root>';

test('selecting and walking', () => {
  const $html = $();
  const items = $html('li');
  const text = items.contents();
  expect({
    second: items.eq(1).text(),
    last: items.last().html(),
    parent: items.parent().length, // each once
    siblings: items.eq(1).siblings().text(),
    before: items.eq(2).prevAll().text(), // nearest first
    until: items.first().nextUntil('.x').length,
    not: items.not('.x').text(),
    nested: $html('ul, li').queryAll('li').length, // found once
    membership: items.find(items[2]!).text(),
    closest: text.closest('li').length,
    outside: [items[3], items[-1]],
    selector: items.eq(1).toSelector(),
    unchanged: items.sliceUntil('b') === items,
  }).toEqual({
    second: '2',
    last: '3',
    parent: 1,
    siblings: '13',
    before: '21',
    until: 0,
    not: '13',
    nested: 3,
    membership: '3',
    closest: 3,
    outside: [null, null],
    selector: 'li[class="x"]',
    unchanged: true,
  });
});

test('changing the tree: markup gives every target a copy, a node ends up at the last', () => {
  const $html = $();
  const items = $html('li');
  items.append('<b>!</b>').prepend($html.document.createElement('i'));
  expect($html('ul').html()).toBe('<li>1<b>!</b></li><li class="x">2<b>!</b></li><li><i></i>3<b>!</b></li>');
  $html('b').remove();
  items.wrap($html.document.createElement('div'));
  expect($html('ul').html()).toBe('<div><li>1</li><li class="x">2</li><li><i></i>3</li></div>');
  $html('div').unwrap();
  items.wrap('<div>');
  expect($html('ul > div').length).toBe(3);
  items.eq(1).removeClass('x').replaceWith('plain & text');
  expect($html('ul').text()).toBe('1plain & text3');
});

test('attributes: a list that begins with a text sets none', () => {
  const $html = $();
  const mixed = $html('p').contents().concat($html('p')[0]!);
  expect(mixed.attr('title', 'x')).toBeNull();
  expect($html('p').attr()).toEqual({});
  $html('p').attr({ title: 1 });
  expect($html('p').attr('title')).toBe('1');
});

test('XML keeps its namespaces', () => {
  const $xml = newXmlQuery(root);
  const [added] = $xml($xml.document.documentElement).newFromXml('<w:b/>').toElements();
  expect(added!.namespaceURI).toBe('urn:w');
  expect($xml('<w:c/>').xml()).toContain('xmlns:w="urn:w"');
  $xml('*|a').setAttrNS('w:n', 1).after('<w:d/>');
  expect($xml.html()).toBe('<w:root xmlns:w="urn:w"><w:a w:n="1">1</w:a><w:d/></w:root>');
  expect($xml('*|a').add('*|d').length).toBe(1);
});

test.each([
  ["can't add content", () => $()('li').add(document.createTextNode(''))],
  ['use setAttrNS() to set namespaced attributes', () => $()('li').attr('w:val', 1)],
  ['unknown "not" target', () => $()('li').not(1 as never)],
  ['unknown filter target', () => $()('li').filter(1 as never)],
  ['unknown find target', () => $()('li').find(1 as never)],
  ["can't wrap target in non-element", () => $()('li').wrap('text')],
  ['unknown namespace for w', () => $().createElementNS('w:p')],
])('mistakes: %s', (message, make) => expect(make).toThrow(message));

test.each(['<w:d xmlns:w="w"><w:a>', '<a><b></a>', '', '<a/>x', '<a b=1/>'])('XML that is cut off or broken is refused: %s', (xml) => {
  expect(() => parse(xml, 'text/xml')).toThrow(/error/);
});

test('templates lose the white space of their layout only', () => {
  const element = htmlElement`
    <p>
      <b>a </b>${0}${null}
      <i>${1}</i>
    </p>`;
  expect(element.outerHTML).toBe('<p><b>a </b><i>1</i></p>');
  expect(DOMArray.from([element]).text('<x>').html()).toBe('&lt;x&gt;');
});
