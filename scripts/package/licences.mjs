import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const TEXT_FILE = /^(licen[cs]e|notice|copying|ofl)/i;

/** The licences of all libraries that the built program contains, each text once, below the names of its libraries. */
export function licencesOf(root) {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  const libraries = new Map();
  for (const [place, { dev, license, version }] of Object.entries(packages)) {
    const folder = join(root, place);
    // Packages of other systems are in the list, but not on the disk.
    if (!place || dev || !existsSync(folder)) continue;
    const name = `${place.split('node_modules/').at(-1)} ${version} (${license})`;
    const text = textIn(folder) || `Published under ${license}, without a text of its own.`;
    libraries.set(text, [...(libraries.get(text) ?? []), name]);
  }
  const line = '='.repeat(80);
  return [...libraries].map(([text, names]) => `${names.join('\n')}\n\n${text}\n\n${line}\n`).join('\n');
}

function textIn(folder) {
  const files = readdirSync(folder, { withFileTypes: true }).filter(
    entry => entry.isFile() && TEXT_FILE.test(entry.name),
  );
  return files.map(({ name }) => readFileSync(join(folder, name), 'utf8').trim()).join('\n\n');
}
