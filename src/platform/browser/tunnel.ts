import { tokenProtocol } from './frames';

/** What the local host has written into the page. */
interface HostPage<T> {
  /** Empty until its password has been told. */
  readonly token: string;
  readonly settings: T;
}

export function readHostPage<T>(page: Document = document): HostPage<T> {
  const content = page.querySelector<HTMLMetaElement>('meta[name=host]')?.content;
  if (!content) throw new Error('This page was not served by its own host');
  return JSON.parse(content);
}

/** Opens one of the host's own sockets. */
export function openHostSocket(path: string, token: string): WebSocket {
  const socket = new WebSocket(`${location.origin.replace('http', 'ws')}/host/${path}`, tokenProtocol(token));
  socket.binaryType = 'arraybuffer';
  return socket;
}

/** A restarted host has a new token: a page of the old one has to be loaded again. */
export async function reloadIfHostIsNew(token: string) {
  const page = await fetch('/').then((answer) => answer.text());
  const host = readHostPage(new DOMParser().parseFromString(page, 'text/html'));
  if (host.token !== token) location.reload();
}

/** Tells the host its password. Whoever knows it gets the whole page when he loads it again. */
export async function enterHost(password: string): Promise<boolean> {
  const { ok, status } = await fetch('/', { method: 'POST', body: password });
  // It refuses with 403. With anything else nobody has looked at the password, such as when a proxy finds no host.
  if (!ok && status !== 403) throw new Error(`The host answers ${status}`);
  return ok;
}
