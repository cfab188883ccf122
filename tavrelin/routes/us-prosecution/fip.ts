export { FipRoute as default } from '../../us-prosecution/routes.ts';
