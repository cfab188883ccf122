export { ConsistencyController as default } from '../../../drafting/tools/consistency/consistency-controller.ts';
