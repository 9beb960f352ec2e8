/** Where the converted objects of a prefix go: beside the objects themselves. */
export function convertedPrefixOf(prefix: string): string {
  const folder = prefix.replace(/\/+$/, '');
  return folder ? `${folder}-converted/` : 'converted/';
}

function convertedKeyOf(key: string, prefix: string): string {
  const lastPart = key.slice(key.lastIndexOf('/') + 1);
  const rest = prefix && key.startsWith(prefix) ? key.slice(prefix.length).replace(/^\/+/, '') : lastPart;
  const name = (rest || lastPart).replace(/\.gz(?:ip)?$/i, '').replace(/\.(?:jsonl|ndjson|json)$/i, '');
  return `${convertedPrefixOf(prefix)}${name}.json`;
}

/** Chooses where each object of a run goes, so that none replaces another: "a.json" and "a.jsonl", for instance. */
export function chooseConvertedKeys(keys: readonly string[], prefix: string): Map<string, string> {
  const taken = new Set<string>();
  return new Map(
    keys.map(key => {
      const wanted = convertedKeyOf(key, prefix);
      let chosen = wanted;
      for (let count = 2; taken.has(chosen); count++) chosen = wanted.replace(/\.json$/, `-${count}.json`);
      taken.add(chosen);
      return [key, chosen];
    }),
  );
}
