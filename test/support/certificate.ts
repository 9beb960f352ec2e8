import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface TestCertificate {
  /** Path of the file by which clients can trust it. */
  path: string;
  /** For the options of a server. */
  identity: { key: Buffer; cert: Buffer };
  dispose(): void;
}

/** A certificate that nobody trusts yet, for names such as "IP:127.0.0.1" and "DNS:*.example.test". */
export function createCertificate(...names: string[]): TestCertificate {
  const directory = mkdtempSync(join(tmpdir(), 'certificate-'));
  const path = join(directory, 'certificate.pem');
  const key = join(directory, 'key.pem');
  const curve = ['-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes'];
  const subject = ['-subj', '/CN=test', '-addext', `subjectAltName=${names.join()}`];
  execFileSync('openssl', ['req', '-x509', ...curve, '-keyout', key, '-out', path, ...subject], { stdio: 'ignore' });
  return {
    path,
    identity: { key: readFileSync(key), cert: readFileSync(path) },
    dispose: () => rmSync(directory, { recursive: true }),
  };
}
