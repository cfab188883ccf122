/** What the demo server sends back for a request. */

export interface DemoRequest {
  /** Method and path without the query: "GET /app_config.json". */
  readonly route: string;
  /** With the host, whose first name is the organisation. */
  readonly url: URL;
  readonly headers: Headers;
  readonly body: Uint8Array<ArrayBuffer>;
  /** Parts of the path that the answer's pattern names with a colon. */
  readonly params: Readonly<Record<string, string | undefined>>;
}

/** Text goes out as HTML, bytes as a file, a `Response` as it is, anything else as JSON. A function may look at the request and may wait. */
export type Answer = Response | string | Uint8Array | object | null | ((request: DemoRequest) => Answer | Promise<Answer>);

/** By method and path; the path is a `URLPattern`: "GET /files/:name", "POST /reports/*". */
export type Answers = Readonly<Record<string, Answer>>;

/** One service that the server plays. */
export interface DemoService {
  readonly answers: Answers;
}

export async function toResponse(answer: Answer, request: DemoRequest): Promise<Response> {
  if (typeof answer === 'function') return toResponse(await answer(request), request);
  if (answer instanceof Response) return answer.clone();
  if (typeof answer === 'string') return complete(new TextEncoder().encode(answer), 'text/html; charset=utf-8');
  if (answer instanceof Uint8Array) return complete(answer, 'application/octet-stream');
  return complete(new TextEncoder().encode(JSON.stringify(answer)), 'application/json');
}

function complete(body: Uint8Array, type: string): Response {
  return new Response(body as Uint8Array<ArrayBuffer>, { headers: { 'Content-Type': type, 'Content-Length': String(body.length) } });
}

export function textOf({ body }: DemoRequest): string {
  return new TextDecoder().decode(body);
}

/** Fields of a submitted form. */
export function formOf({ body, headers }: DemoRequest): Promise<FormData> {
  return new Response(body, { headers: { 'Content-Type': headers.get('Content-Type') ?? '' } }).formData();
}
