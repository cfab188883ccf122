export { EditorRoute as default } from '../../../us-prosecution/routes.ts';
