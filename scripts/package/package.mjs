// npm run package: makes the files that users install, in .cache/packages. npm run package -- deb linux-x64 makes
// only that.
import { spawnSync } from 'node:child_process';
import { mkdirSync, statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { checkNode, ensureBuild, ensurePackages, say } from '../setup.mjs';
import { makeDeb, makeRpm, makeTar } from './linux.mjs';
import { makeMacBundle } from './mac.mjs';
import { makeWindowsInstaller } from './windows.mjs';

/** Each kind with the tool of this machine that makes it. */
const kinds = {
  deb: { make: makeDeb, targets: ['linux-x64', 'linux-arm64'], tool: 'dpkg-deb' },
  rpm: { make: makeRpm, targets: ['linux-x64'], tool: 'rpmbuild' },
  tar: { make: makeTar, targets: ['linux-x64'], tool: 'tar' },
  windows: { make: makeWindowsInstaller, targets: ['win32-x64'], tool: 'makensis' },
  mac: { make: makeMacBundle, targets: ['darwin-arm64', 'darwin-x64'], tool: 'tar' },
};

const wanted = process.argv.slice(2);
const known = Object.entries(kinds).flatMap(([kind, { targets }]) => [kind, ...targets]);
const unknown = wanted.find(word => !known.includes(word));
if (unknown) {
  console.error(`There is nothing to pack called "${unknown}", only ${[...new Set(known)].join(', ')}.`);
  process.exit(2);
}
/** Without a kind or a system among the arguments, all of them are meant. */
const isWanted = (word, others) => wanted.includes(word) || !wanted.some(other => others.includes(other));

checkNode();
ensurePackages();
ensureBuild();
const folder = path => fileURLToPath(new URL(`../../.cache/${path}`, import.meta.url));
const [work, output] = [folder('package'), folder('packages')];
mkdirSync(output, { recursive: true });

const systems = Object.values(kinds).flatMap(({ targets }) => targets);
for (const [kind, { make, targets, tool }] of Object.entries(kinds)) {
  if (!isWanted(kind, Object.keys(kinds))) continue;
  if (spawnSync(tool, ['--version']).error) {
    console.error(`${kind}: left out, since this machine has no ${tool}.`);
    if (wanted.length > 0) process.exitCode = 1;
    continue;
  }
  for (const target of targets) {
    if (!isWanted(target, systems)) continue;
    say(`Packing ${kind} for ${target}`);
    const file = make({ target, work, output });
    console.log(`${file} (${Math.round(statSync(file).size / 1e6)} MB)`);
  }
}
