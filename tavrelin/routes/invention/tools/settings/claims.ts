export { ServicesRoute as default } from '../../../../drafting/tools/services-route.ts';
