export { PackageIndexRoute as default } from '../../../us-prosecution/routes.ts';
