import { mkdtemp, rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface S3rver {
  run(): Promise<{ port: number }>;
  close(): Promise<void>;
}

// The package has no types.
const Server: new (options: object) => S3rver = createRequire(import.meta.url)('s3rver');

export interface S3Server {
  readonly url: string;
  close(): Promise<void>;
}

/** Keys that it accepts. */
export const S3_SERVER_KEYS = { accessKeyId: 'S3RVER', secretAccessKey: 'S3RVER' };

/** An S3 that keeps objects in files and is not of our making, unlike the one of the fake AWS. It lists one page. */
export async function startS3Server(...buckets: string[]): Promise<S3Server> {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-s3-'));
  const server = new Server({
    port: 0,
    silent: true,
    directory,
    serviceEndpoint: 'amazonaws.com',
    configureBuckets: buckets.map(name => ({ name })),
  });
  const { port } = await server.run();
  return {
    url: `http://127.0.0.1:${port}`,
    close: async () => {
      await server.close();
      await rm(directory, { recursive: true, force: true });
    },
  };
}
