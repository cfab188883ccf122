/** The maker's update service. There is never an update, until a test answers one. */
import { NO_UPDATE_STATUS } from '../../lib/service-interfaces/update-service.ts';
import type { DemoService } from '../answer.ts';

export const updateService: DemoService = {
  answers: {
    'GET /updates/:platform/:version': new Response(null, { status: NO_UPDATE_STATUS }),
    'GET /updates/:platform/:version/RELEASES': '',
  },
};
