/** Shows the document widget and gives the document that the user chooses there to the page around this one. */
/* global NimbrelWidget */

const widget = NimbrelWidget({
  productName: 'Kelvo',
  orientation: 'Vertical',
  featureFlags: {
    upload: false,
    openInIpms: false,
    workflowActions: false,
    documentPreview: false,
    documentChangeStatus: false,
    trademark: false,
    matter: false,
  },
  onDocumentAction,
});
widget.render('#widget');

async function onDocumentAction(action) {
  const file = action.selection.trifold[0];
  if (!file) return;
  try {
    const document = await widget.downloadDocument(file.id, file.fileName, action.case.type);
    if (!document) return;
    const payload = { name: file.fileName, mimeType: document.mimeType, content: document.base64 };
    // the application's pages live beside this one
    parent.postMessage({ type: 'DOCUMENT_ACTION', payload }, location.origin.replace('//nimbrel', '//renderer'));
  } catch (error) {
    console.error('Send to kelvo failed:', error);
  }
}
