import { parseSync } from 'vite';

/**
 * What a source imports: `target` as it is written, its line, and the names of the values that it takes. Types are no
 * values; "*" stands for all of them.
 */
export function findImports(path, source) {
  const { staticImports, staticExports, dynamicImports } = parseSync(path, source).module;
  const lineAt = position => source.slice(0, position).split('\n').length;
  return [
    ...staticImports.map(({ start, moduleRequest, entries }) => ({
      target: moduleRequest.value,
      line: lineAt(start),
      names: entries.flatMap(entry => namesOf(entry, source)),
    })),
    ...staticExports
      .flatMap(({ entries }) => entries)
      .filter(entry => entry.moduleRequest)
      .map(({ start, moduleRequest, importName, isType }) => ({
        target: moduleRequest.value,
        line: lineAt(start),
        names: isType ? [] : [importName.name ?? '*'],
      })),
    ...dynamicImports.map(({ start, moduleRequest }) => ({
      target: source.slice(moduleRequest.start + 1, moduleRequest.end - 1),
      line: lineAt(start),
      names: ['*'],
    })),
  ];
}

function namesOf({ importName, localName, isType }, source) {
  if (isType) return [];
  if (importName.kind !== 'NamespaceObject') return [importName.name ?? 'default'];
  // Most members of a whole module are types; what is made with "new" is none.
  return [...source.matchAll(new RegExp(`\\bnew ${localName.value}\\.(\\w+)`, 'g'))].map(([, name]) => name);
}
