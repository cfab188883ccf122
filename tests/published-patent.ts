/** The published application that the demo server knows, for page tests: four pages, of which the second and third show drawings. */
export { couplingLayout, couplingPdf } from '../demo-server/coupling.ts';
