export { PackageBuilderRoute as default } from '../../ep-prosecution/routes.ts';
