export { PackageRoute as default } from '../../us-prosecution/routes.ts';
