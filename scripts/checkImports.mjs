// Refuses imports that scripts/imports/folders.mjs does not allow, and an old map in CONTRIBUTING.md. --write mends the map.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { checkImports, checkTable } from './imports/checkImports.mjs';
import { withFolderMap } from './imports/folderMap.mjs';
import { folders } from './imports/folders.mjs';

const sourceDirectory = new URL('../src/', import.meta.url);
const faults = [...checkTable(folders), ...checkImports(readSources(sourceDirectory))];
const guide = new URL('../CONTRIBUTING.md', import.meta.url);
const text = readFileSync(guide, 'utf8');
const renewed = withFolderMap(text, ({ folder }) => existsSync(new URL(folder, sourceDirectory)));
if (renewed !== text) {
  if (process.argv.includes('--write')) writeFileSync(guide, renewed);
  else faults.push('The map in CONTRIBUTING.md is old: run "npm run check", which renews it.');
}
for (const fault of faults) console.error(fault);
if (faults.length > 0) process.exitCode = 1;

/** Tests and what stands in for a module in tests may import everything. */
function readSources(directory) {
  const paths = readdirSync(directory, { recursive: true })
    .map(path => path.replaceAll('\\', '/'))
    .filter(path => /\.tsx?$/.test(path) && !/\.(?:test|d)\.tsx?$|__mocks__/.test(path));
  return new Map(paths.map(path => [path, readFileSync(new URL(path, directory), 'utf8')]));
}
