import { WebSocket } from 'ws';
import type { Sockets } from '../src/platform/sockets';
import type { Reach } from './reach';

export function createSockets(reach: Reach): Sockets {
  return {
    open(url, listener) {
      let socket: WebSocket | undefined;
      let done = false;
      const end = () => {
        if (!done) listener.closed();
        done = true;
      };
      const dial = async () => {
        const connection = await reach(new URL(url));
        if (done) return void connection.destroy();
        connection.on('error', end);
        socket = new WebSocket(url, {
          createConnection: () => connection,
          perMessageDeflate: false,
          maxPayload: 16 * 1024 * 1024,
        });
        socket.on('open', () => !done && listener.opened());
        socket.on('message', (data: Buffer, isBinary) => {
          if (!done) listener.received(isBinary ? new Uint8Array(data) : data.toString());
        });
        socket.on('error', end);
        socket.on('close', end);
      };
      dial().catch(end);
      return {
        send: (message) => socket?.send(message),
        close() {
          done = true;
          socket?.terminate();
        },
      };
    },
  };
}
