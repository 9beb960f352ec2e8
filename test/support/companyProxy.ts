import { createServer } from 'node:http';
import { type AddressInfo, connect, type Server, type Socket } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { createCertificate } from './certificate';
import type { FakeAws } from './fakeAws';

export interface CompanyProxy {
  /** For a program that reaches AWS only through the proxy. */
  readonly environment: Readonly<Record<string, string>>;
  /** Hosts that were asked for, with their ports. */
  readonly tunnels: string[];
  close(): void;
}

/** A proxy behind which the fake AWS has the addresses of the real one, encryption included. */
export async function startCompanyProxy(aws: FakeAws): Promise<CompanyProxy> {
  const certificate = createCertificate('DNS:*.amazonaws.com', 'DNS:*.eu-west-1.amazonaws.com');
  const join = (socket: Socket, port: number) => {
    const target = connect(port, '127.0.0.1');
    target.on('error', () => socket.destroy());
    socket.on('error', () => target.destroy());
    return target.pipe(socket).pipe(target);
  };
  const tunnels: string[] = [];
  const service = createTlsServer(certificate.identity, socket => join(socket, aws.port));
  const proxy = createServer().on('connect', (request, socket: Socket) => {
    tunnels.push(request.url ?? '');
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    join(socket, portOf(service));
  });
  await Promise.all([service, proxy].map(listen));
  return {
    environment: { HTTPS_PROXY: `http://127.0.0.1:${portOf(proxy)}`, NO_PROXY: '', AWS_CA_BUNDLE: certificate.path },
    tunnels,
    close: () => {
      service.close();
      proxy.close();
      certificate.dispose();
    },
  };
}

const portOf = (server: Server) => (server.address() as AddressInfo).port;
const listen = (server: Server) => new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
