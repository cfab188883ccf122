export { SequencesController as default } from '../../../drafting/tools/sequences/sequences-controller.ts';
