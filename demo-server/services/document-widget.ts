/** The document service whose widget stands in the dialogs for office actions and claims. It has the two files of the demo application. */
import type { DemoService } from '../answer.ts';
import { claimsFile, officeActionFile } from '../office-action.ts';

/** Runs in the widget's page, which may ask no server of this computer for more. */
const widget = (files: Readonly<Record<string, string>>) => `
const files = ${JSON.stringify(files)};
globalThis.NimbrelWidget = ({ onDocumentAction }) => ({
  render(place) {
    for (const fileName in files) {
      const button = document.createElement('button');
      button.textContent = fileName;
      button.style = 'display: block; margin: 8px; font: 14px sans-serif';
      button.onclick = () => onDocumentAction({ selection: { trifold: [{ id: fileName, fileName }] }, case: { type: 'patent' } });
      document.querySelector(place).append(button);
    }
  },
  downloadDocument: async (id) => ({ mimeType: '', base64: files[id] }),
});
`;
const script = (text: string) => new Response(text, { headers: { 'Content-Type': 'text/javascript' } });
const base64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');

export const documentWidget: DemoService = {
  answers: {
    'GET /document-widget/shared/cross-window/cross-window.js': script(''),
    'GET /document-widget/shared/widget/widget.js': () =>
      script(widget({ 'Non-Final Rejection.docx': base64(officeActionFile()), 'Claims.docx': base64(claimsFile()) })),
  },
};
