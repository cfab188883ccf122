export { VorlaneService as default } from '../../lib/vorlane/vorlane-service.ts';
