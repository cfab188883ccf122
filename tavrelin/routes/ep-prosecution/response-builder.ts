export { ResponseBuilderRoute as default } from '../../ep-prosecution/routes.ts';
