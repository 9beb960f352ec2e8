import { chmodSync, cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { licencesOf } from './licences.mjs';
import { fetchPackage, targets } from './runtimes.mjs';

const root = fileURLToPath(new URL('../..', import.meta.url));
const cache = join(root, '.cache/runtimes');

export const manifest = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));

/** Puts into a folder what the program needs on a machine that has nothing but a browser. Gives the path of its Node. */
export function assemble(target, folder) {
  const { node, keyring } = targets[target];
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  cpSync(join(root, 'dist'), join(folder, 'dist'), { recursive: true });
  // It only tells the checkout that the build is complete.
  rmSync(join(folder, 'dist/built'), { force: true });
  const { name, productName, version, description } = manifest;
  writeFileSync(
    join(folder, 'package.json'),
    JSON.stringify({ name, productName, version, description, type: 'module' }, undefined, 2),
  );
  cpSync(join(root, 'scripts/package/launch.mjs'), join(folder, 'launch.mjs'));

  const libraries = join(folder, 'node_modules/@napi-rs');
  cpSync(join(root, 'node_modules/@napi-rs/keyring'), join(libraries, 'keyring'), { recursive: true });
  const nameOfKeyring = keyring[0].slice('@napi-rs/'.length).split('@')[0];
  cpSync(fetchPackage(keyring, cache), join(libraries, nameOfKeyring), { recursive: true });

  const runtime = fetchPackage(node, cache);
  const program = target.startsWith('win32') ? 'node.exe' : 'node';
  const source = [join(runtime, 'bin', program), join(runtime, program)].find(existsSync);
  cpSync(source, join(folder, program));
  chmodSync(join(folder, program), 0o755);
  // Some packages come without the licence, which is the same for all systems.
  const licences = [runtime, fetchPackage(targets['linux-x64'].node, cache)].map(place => join(place, 'LICENSE'));
  cpSync(licences.find(existsSync), join(folder, 'LICENSE.node'));
  writeFileSync(join(folder, 'THIRD-PARTY-LICENSES'), licencesOf(root));
  return join(folder, program);
}
