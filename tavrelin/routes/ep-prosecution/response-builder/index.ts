export { ResponseBuilderIndexRoute as default } from '../../../ep-prosecution/routes.ts';
