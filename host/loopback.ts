import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';
import { Trouble } from './trouble';

export const portOf = (server: Server) => (server.address() as AddressInfo).port;

/**
 * Listens wherever `localhost` leads, and at nothing else. A browser tries one address after the other: at one that was
 * left free another program could serve this page as its own, and read the logins.
 */
export async function listenAtLoopback<S extends Server>(port: number, make: () => S): Promise<S[]> {
  const servers: S[] = [];
  try {
    for (const address of ['127.0.0.1', '::1']) {
      const server = make().listen(servers[0] ? portOf(servers[0]) : port, address);
      await once(server, 'listening');
      servers.push(server);
    }
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // This computer has no IPv6.
    if (servers.length && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT')) return servers;
    for (const server of servers) server.close();
    if (code !== 'EADDRINUSE') throw error;
    // Any port will do, and this one was free at the first address only.
    if (!port) return listenAtLoopback(port, make);
    throw new Trouble(`Port ${port} is taken. Stop what uses it, or choose another with VURO_PORT.`);
  }
  return servers;
}
