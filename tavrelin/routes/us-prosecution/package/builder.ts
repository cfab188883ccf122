export { BuilderRoute as default } from '../../../us-prosecution/routes.ts';
