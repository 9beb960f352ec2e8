/*
 * Judges the imports of given sources against the table of folders and turns each refusal into one
 * line of text. `checkImports` finds the importer's row, lets `findImports` list what the source
 * takes, and sends relative targets to `faultOfFile` and the rest to `faultOfPackage`; both give
 * undefined for an allowed import. `checkTable` looks at the table alone and relies on its order.
 * Nothing here reads the disk: a file exists if `sources` has its path.
 */
import { posix } from 'node:path';
import { findImports } from './findImports.mjs';
import { folders, packageRules, partBorders } from './folders.mjs';

/**
 * Every import that the table of folders does not allow, as a text that names the right way.
 * `sources` maps the paths below "src/" to their texts.
 */
export function checkImports(sources) {
  return [...sources].flatMap(([path, source]) => {
    const importer = folderOf(path);
    // A file without a row gets this one fault and its imports are not looked at, since there are
    // no rules to judge them by.
    if (!importer) return [missingFolder(path)];
    return findImports(path, source).flatMap(found => {
      const fault = found.target.startsWith('.')
        ? faultOfFile(importer, resolve(path, found.target, sources))
        : faultOfPackage(path, found);
      return fault ? [`src/${path}:${found.line} imports ${fault}`] : [];
    });
  });
}

/** The table lets no two folders import each other when each names only folders further up. */
export function checkTable(table) {
  // Looking only at rows further down is enough: in a cycle, at least one folder must import one
  // that stands below it. A place also covers its subfolders, so naming `backend` above the row of
  // `backend/tables` is a fault too.
  return table.flatMap(({ folder, imports }, position) =>
    table
      .slice(position + 1)
      .filter(below => imports.some(place => isIn(below.folder, place)))
      .map(
        below => `src/${folder} may import src/${below.folder}, which stands below it in scripts/imports/folders.mjs.`,
      ),
  );
}

/**
 * The slash keeps `shared/textual` from counting as part of `shared/text`.
 */
const isIn = (path, place) => path === place || path.startsWith(`${place}/`);

/** The entry of the table that a file belongs to. A folder with entries below it stands for its own files only. */
function folderOf(path) {
  // The longest match wins: `shared/text/dates.ts` fits both `shared` and `shared/text` and
  // belongs to the latter. The result is the row object of the table itself, so callers may
  // compare rows with `===`.
  const entry = folders.filter(({ folder }) => isIn(path, folder)).sort((a, b) => b.folder.length - a.folder.length)[0];
  const hasFoldersBelow = folders.some(({ folder }) => folder.startsWith(`${entry?.folder}/`));
  // `interface/reports/chart.ts` fits only `interface`, which has rows below it, and its directory
  // is not `interface` itself: it gets no row, so that a new subfolder cannot slip in under its
  // parent's rules. With no match at all, `entry` is undefined and is returned as it is.
  return hasFoldersBelow && posix.dirname(path) !== entry.folder ? undefined : entry;
}

function missingFolder(path) {
  return `src/${path} lies in a folder without rules: add it to scripts/imports/folders.mjs, below what it may import.`;
}

function resolve(importer, target, sources) {
  // A suffix such as `?raw` is an instruction to the bundler and no part of the file's name.
  const path = posix.join(posix.dirname(importer), target.replace(/\?.*$/, ''));
  // The first ending that names a known source wins. A target that is not among the sources, such
  // as a style sheet, keeps its plain path and is still judged by its folder.
  return ['', '.ts', '.tsx', '/index.ts', '/index.tsx'].map(end => path + end).find(file => sources.has(file)) ?? path;
}

function faultOfFile(importer, path) {
  const imported = folderOf(path);
  if (imported === importer) return undefined;
  // Reached when the target leaves `src/`, as `../package.json` does, or lies in a folder without
  // a row.
  if (!imported) return `src/${path}, which is no part of the program.`;
  if (!importer.imports.some(place => isIn(path, place))) {
    return `src/${path}. ${rightWay(importer, imported)} ${allowedText(importer)}`;
  }
  // Checked after the permission, so that a folder that may not be imported at all is not answered
  // with advice to use its entrance.
  if (imported.hasEntrance && posix.relative(imported.folder, path) !== 'index.ts') {
    return `src/${path}. Import it from src/${imported.folder}, whose index.ts exports what others may use.`;
  }
  return undefined;
}

function rightWay(importer, imported) {
  // The order of the answers matters: the importer's own advice comes first, then the border of
  // its part, then the case where the other folder already builds on this one. The last line is
  // for two folders of one part with no such relation.
  const [part] = importer.folder.split('/');
  if (importer.instead) return importer.instead;
  if (!isIn(imported.folder, part)) return partBorders[part];
  if (imported.imports.some(place => isIn(importer.folder, place))) {
    return `src/${imported.folder} builds on src/${importer.folder}, not the other way round: let it pass what is needed, or move that down.`;
  }
  return 'Move what both need down to a folder that both may import.';
}

function allowedText({ folder, imports }) {
  return `src/${folder} may import ${imports.length > 0 ? imports.join(', ') : 'nothing but itself'}.`;
}

function faultOfPackage(path, { target, names }) {
  // When all names fit `exceptNames`, the search goes on to the next rule that fits. `every` is
  // true for an empty list, so an import of types alone passes the rule for AWS clients too and is
  // then judged by the rule for the backend.
  const rule = packageRules.find(
    ({ packages, exceptNames }) =>
      packages.test(target) && !(exceptNames && names.every(name => exceptNames.test(name))),
  );
  if (!rule || rule.allowedIn.some(place => isIn(path, place))) return undefined;
  // Names what broke the rule and leaves out the free ones: of `DynamoDBClient, QueryCommand`,
  // only `DynamoDBClient` is listed.
  const taken = rule.exceptNames ? `${names.filter(name => !rule.exceptNames.test(name)).join(', ')} from ` : '';
  return `${taken}${target}. ${rule.instead}`;
}
