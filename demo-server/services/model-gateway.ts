/** The gateway to cloud models. Its one model knows nothing and says so. */
import { modelServerPaths, type ChatCompletionChunk } from '../../lib/service-interfaces/model-server.ts';
import type { DemoService } from '../answer.ts';

const words = 'something that the model of this demo can only pretend to know.'.split(/(?<= )/);

export const modelGateway: DemoService = {
  answers: {
    [`POST /model-gateway${modelServerPaths.chat}`]: () => {
      const chunks = words.map((content): ChatCompletionChunk => ({ choices: [{ delta: { content }, finish_reason: null }] }));
      const events = [...chunks.map((chunk) => JSON.stringify(chunk)), '[DONE]'];
      return new Response(events.map((event) => `data: ${event}\n\n`).join(''), { headers: { 'Content-Type': 'text/event-stream' } });
    },
  },
};
