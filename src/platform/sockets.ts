export interface Socket {
  send(message: Uint8Array<ArrayBuffer>): void;
  close(): void;
}

/** Nothing is called any more once `closed` was, or once the socket was closed from this side. */
export interface SocketListener {
  opened(): void;
  received(message: Uint8Array | string): void;
  closed(): void;
}

export interface Sockets {
  /** Opens a WebSocket (`wss://…`); its certificate is always verified. A socket that can't be opened is `closed`. */
  open(url: string, listener: SocketListener): Socket;
}
