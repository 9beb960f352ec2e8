/** What the user looks for: words that a table must match, and where it may be. */
export interface TableSearchQuery {
  terms: string[];
  profile?: string | undefined;
  region?: string | undefined;
}

/** Reads "@profile", "region:name" or "in:name", and words. Of two filters of a kind the later one counts. */
export function parseTableSearch(text: string): TableSearchQuery {
  const query: TableSearchQuery = { terms: [] };
  for (const word of text.toLowerCase().split(/\s+/)) {
    const region = /^(?:region|in):(.*)$/.exec(word)?.[1];
    if (word.startsWith('@')) query.profile = word.slice(1) || query.profile;
    else if (region !== undefined) query.region = region || query.region;
    else if (word) query.terms.push(word);
  }
  return query;
}

/** Whether the text asks for tables of any profile, before it names one. */
export function isProfileSearch(text: string): boolean {
  return text.trimStart().startsWith('@');
}
