import type { IncomingMessage, ServerResponse } from 'node:http';

/** One request as a server of the household sees it. */
export interface Ask {
  readonly method: string;
  /** The name that was asked. */
  readonly host: string;
  readonly path: string;
  readonly query: URLSearchParams;
  readonly headers: IncomingMessage['headers'];
  readonly cookies: ReadonlyMap<string, string>;
  /** Fields of a JSON map or of a form; no body is an empty map. */
  readonly body: Readonly<Record<string, unknown>>;
}

export interface Answer {
  readonly status?: number;
  readonly json?: unknown;
  readonly text?: string;
  readonly html?: string;
  readonly bytes?: { readonly type: string; readonly data: string | Buffer };
  readonly cookies?: readonly string[];
  readonly location?: string;
}

export type Serve = (ask: Ask) => Answer | Promise<Answer>;

/** What the parts of a path between slashes are matched with: a text, or `:name` for anything. */
export type Routes = readonly (readonly [method: string, path: string, serve: RouteServe])[];
export type RouteServe = (ask: Ask, parts: Readonly<Record<string, string>>) => Answer | Promise<Answer>;

export const notFound: Answer = { status: 404, json: { detail: 'Not found.' } };

export const routed =
  (routes: Routes): Serve =>
  (ask) => {
    for (const [method, path, serve] of routes) {
      const found = method === ask.method && matched(path, ask.path);
      if (found) return serve(ask, found);
    }
    return notFound;
  };

function matched(pattern: string, path: string): Record<string, string> | undefined {
  const wanted = pattern.split('/');
  const given = path.split('/');
  if (wanted.length !== given.length) return undefined;
  const parts: Record<string, string> = {};
  for (const [at, part] of wanted.entries()) {
    if (part.startsWith(':')) parts[part.slice(1)] = decodeURIComponent(given[at]!);
    else if (part !== given[at]) return undefined;
  }
  return parts;
}

export async function readAsk(request: IncomingMessage): Promise<Ask> {
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://household');
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const pairs = (request.headers.cookie ?? '').split('; ').map((pair) => pair.split(/=(.*)/s));
  return {
    method: request.method ?? 'GET',
    host: request.headers.host ?? '',
    path: pathname,
    query: searchParams,
    headers: request.headers,
    cookies: new Map(pairs.flatMap(([name, value]) => (name && value ? [[name, value.replace(/;$/, '')]] : []))),
    body: await readBody(Buffer.concat(chunks), request.headers['content-type'] ?? ''),
  };
}

async function readBody(bytes: Buffer, type: string): Promise<Ask['body']> {
  if (!bytes.length) return {};
  if (type.startsWith('multipart/')) {
    const form = await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData();
    return Object.fromEntries(form);
  }
  return JSON.parse(bytes.toString());
}

export function sendAnswer(response: ServerResponse, answer: Answer) {
  const { status = 200, json, text, html, bytes, cookies = [], location } = answer;
  const [type, data] =
    html !== undefined
      ? ['text/html; charset=utf-8', html]
      : text !== undefined
        ? ['text/plain; charset=utf-8', text]
        : bytes
          ? [bytes.type, bytes.data]
          : ['application/json', JSON.stringify(json ?? {})];
  response.writeHead(status, {
    'Content-Type': type,
    ...(cookies.length && { 'Set-Cookie': [...cookies] }),
    ...(location && { Location: location }),
  });
  response.end(data);
}
