import { expect, test } from 'vitest';
import { parsePlain, parseXml } from './parse-xml.ts';

const sample =
  '<?xml version="1.0"?>\r\n<w:a xmlns:w="urn:w" xmlns="urn:d" w:b="1 &amp; 2">\r\n<w:c w:d=\'"\' e="&#xA;"/>text &lt;&#65;&gt;<f xmlns:w="urn:x" w:g="1"><w:h>&quot;</w:h></f><w:h/><i xmlns=""><j/></i></w:a>\n';

/** The browser's answer, or nothing for XML that it refuses. */
function parseNatively(xml: string): Document | undefined {
  const document = new DOMParser().parseFromString(xml, 'text/xml');
  return document.querySelector('parsererror') ? undefined : document;
}

test('plain XML is read as the browser reads it', () => {
  const read = parsePlain(sample)!;
  expect(read.isEqualNode(parseNatively(sample)!)).toBe(true);
  expect(read.contentType).toBe('text/xml');
});

test('whatever is broken by a slip is left to the browser, or read as it reads it', () => {
  const inserts = ['<', '>', '/', '"', "'", '&', ';', ' ', 'w:', '=', '\0', ']]>', '<!--', '\n', 'é', '<w:c/>', '&nbsp;', 'xmlns:w=""'];
  const differences: string[] = [];
  let accepted = 0;
  for (let at = 0; at < sample.length; at++) {
    for (const insert of ['', ...inserts]) {
      const xml = sample.slice(0, at) + insert + sample.slice(at + (insert ? 0 : 1));
      const read = parsePlain(xml);
      if (!read) continue;
      accepted++;
      if (!parseNatively(xml)?.isEqualNode(read)) differences.push(xml);
    }
  }
  expect(differences).toEqual([]);
  expect(accepted).toBeGreaterThan(100);
});

test('a large file that is cut off is refused', () => {
  const large = `<a>${'<b c="d">e</b>'.repeat(1000)}</a>`;
  expect(parseXml(large).querySelectorAll('b')).toHaveLength(1000);
  expect(() => parseXml(large.slice(0, -10))).toThrow('error on line 1');
});
