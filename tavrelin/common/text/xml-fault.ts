/** Where an XML text is broken, as the parser tells it inside the page that it gives instead: "Line 3: ...". Undefined for a sound one. */
export function xmlFault(page: Document): string | undefined {
  const report = page.querySelector('parsererror');
  if (!report) return undefined;
  const [, line, reason] = /line (\d+) at column \d+: *([^\n]*)/.exec(report.querySelector('div')?.textContent ?? '') ?? [];
  return line ? `Line ${line}: ${reason}` : 'It is no XML.';
}
