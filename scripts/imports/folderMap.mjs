import { folders } from './folders.mjs';

const START = '<!-- The map is written by npm run check, from scripts/imports/folders.mjs. -->\n\n';
const END = '\n<!-- End of the map. -->';

/** The text with the map of the folders that are there between its two marks. */
export function withFolderMap(text, isThere) {
  const [start, end] = [text.indexOf(START), text.indexOf(END)];
  if (start < 0 || end < start) throw new Error('CONTRIBUTING.md has lost the marks around its map.');
  return `${text.slice(0, start + START.length)}${folderMap(folders.filter(isThere))}\n${text.slice(end)}`;
}

function folderMap(entries) {
  const rows = [
    ['Folder', 'Holds', 'May import'],
    ...entries.map(({ folder, holds, imports }) => [`\`src/${folder}\``, holds, importsText(folder, imports)]),
  ];
  const widths = [0, 1, 2].map(column => Math.max(...rows.map(row => row[column].length)));
  const [head, ...body] = rows.map(row => `| ${row.map((cell, column) => cell.padEnd(widths[column])).join(' | ')} |`);
  return [head, `| ${widths.map(width => '-'.repeat(width)).join(' | ')} |`, ...body].join('\n');
}

/** Folders beside the importing one go by their last name. */
function importsText(folder, imports) {
  const [part] = folder.split('/');
  return imports.map(place => `\`${place.replace(`${part}/`, '')}\``).join(', ') || 'itself';
}
