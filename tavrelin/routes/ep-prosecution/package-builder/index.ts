export { PackageBuilderIndexRoute as default } from '../../../ep-prosecution/routes.ts';
