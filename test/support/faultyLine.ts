import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

/** What happens to answers: they break off, or never come. The server has done its work by then. */
export type LineFault = 'cut' | 'silent';

/** A line to a server of this machine that is as good or as bad as a test wants it to be. */
export interface FaultyLine {
  readonly url: string;
  fault: LineFault | undefined;
  /** How long every answer takes on its way. */
  delayMs: number;
  close(): void;
}

export async function startFaultyLine(serverPort: number): Promise<FaultyLine> {
  const sockets = new Set<Socket>();
  const carry = (client: Socket) => {
    const server = connect(serverPort, '127.0.0.1');
    for (const [socket, other] of [
      [client, server],
      [server, client],
    ] as const) {
      sockets.add(socket);
      socket.on('error', () => other.destroy());
      socket.on('close', () => {
        sockets.delete(socket);
        other.destroy();
      });
    }
    client.on('data', request => server.write(request));
    // An answer comes in several parts, which keep their order when the line becomes faster between them.
    let carried = Promise.resolve();
    server.on('data', answer => {
      if (line.fault === 'cut') client.destroy();
      if (line.fault) return;
      const journey = line.delayMs > 0 ? wait(line.delayMs) : undefined;
      carried = carried
        .then(() => journey)
        .then(() => {
          if (client.writable) client.write(answer);
        });
    });
  };
  const entrance = createServer(carry);
  await new Promise<void>(resolve => entrance.listen(0, '127.0.0.1', resolve));
  const line: FaultyLine = {
    url: `http://127.0.0.1:${(entrance.address() as AddressInfo).port}`,
    fault: undefined,
    delayMs: 0,
    close: () => {
      entrance.close();
      for (const socket of sockets) socket.destroy();
    },
  };
  return line;
}
