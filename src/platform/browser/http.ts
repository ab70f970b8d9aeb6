import { encodeBody, type Http, type HttpBody, HttpFailure, type HttpFailureKind, type HttpResponse } from '../http';
import { longestFrame, type RequestHead, type ResponseHead, readFrame, writeFrame } from './frames';
import { openHostSocket, reloadIfHostIsNew } from './tunnel';

interface Waiting {
  resolve(response: HttpResponse): void;
  reject(failure: HttpFailure): void;
}

/** Beside the files a frame holds little. */
const mostFileBytes = longestFrame - 1024 * 1024;

const isTooLarge = (body: HttpBody | undefined) =>
  body !== undefined &&
  'form' in body &&
  [...body.form.values()].reduce((sum, value) => sum + (value instanceof File ? value.size : 0), 0) > mostFileBytes;

/** What a server would say. Sent all the same, it would end the line, and with it everything that is under way. */
const tooLarge = (url: string): HttpResponse => ({
  status: 413,
  url,
  headers: new Map([['content-type', ['application/json']]]),
  bytes: new TextEncoder().encode(JSON.stringify({ detail: 'The file is too large to be sent.' })),
});

/** Requests go through the local host, all over one socket: a page may send no cookies and see no redirects. */
export class BrowserHttp implements Http {
  readonly #token: string;
  readonly #waiting = new Map<number, Waiting>();
  #line: Promise<WebSocket> | undefined;
  #lastId = 0;

  constructor(token: string) {
    this.#token = token;
  }

  async request(request: Parameters<Http['request']>[0]): Promise<HttpResponse> {
    const { method, url, headers, followRedirects, connectTimeoutMs, sendTimeoutMs, receiveTimeoutMs, signal } =
      request;
    if (isTooLarge(request.body)) return tooLarge(url);
    const body = await encodeBody(request.body);
    const line = await (this.#line ??= this.#open());
    if (signal?.aborted) throw new HttpFailure('cancelled', false, 'called off');
    const id = (this.#lastId = (this.#lastId + 1) >>> 0);
    const head: RequestHead = {
      method,
      url,
      headers: { ...(body?.type && { 'Content-Type': body.type }), ...headers },
      followRedirects,
      connectTimeoutMs,
      sendTimeoutMs,
      receiveTimeoutMs,
    };
    const cancel = () => line.send(writeFrame(id));
    signal?.addEventListener('abort', cancel);
    const answer = new Promise<HttpResponse>((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject });
      line.send(writeFrame(id, head, body?.bytes));
    });
    return answer.finally(() => signal?.removeEventListener('abort', cancel));
  }

  #open(): Promise<WebSocket> {
    return new Promise((opened, failed) => {
      const line = openHostSocket('http', this.#token);
      line.onopen = () => opened(line);
      line.onmessage = ({ data }) => this.#take(new Uint8Array(data));
      line.onclose = () => {
        this.#line = undefined;
        // Whether a request had gone out is not known here, so it may have.
        for (const { reject } of this.#waiting.values()) reject(new HttpFailure('dropped', true, 'the host has gone'));
        this.#waiting.clear();
        failed(new HttpFailure('unreachable', false, 'the host does not answer'));
        reloadIfHostIsNew(this.#token).catch(() => {});
      };
    });
  }

  #take(frame: Uint8Array<ArrayBuffer>) {
    const { id, head, body } = readFrame(frame);
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    const answer = head as ResponseHead;
    if ('failure' in answer) {
      const { kind, sent, message } = answer.failure;
      waiting?.reject(new HttpFailure(kind as HttpFailureKind, sent, message));
    } else waiting?.resolve({ ...answer, headers: new Map(answer.headers), bytes: body });
  }
}
