import { StringDecoder } from 'node:string_decoder';

/** Hears a stream of bytes line by line, wherever its pieces end. */
export function heardInLines(hear: (line: string) => void): (bytes: Uint8Array) => void {
  const decoder = new StringDecoder();
  let received = '';
  return (bytes) => {
    const lines = (received + decoder.write(Buffer.from(bytes))).split('\n');
    received = lines.pop()!;
    for (const line of lines) hear(line);
  };
}
