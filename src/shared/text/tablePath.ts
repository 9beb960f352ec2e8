export interface TableAddress {
  profileName: string;
  region: string;
  tableName: string;
}

/** Reads "<profile>#<region>#<table>"; all parts of another text are empty. Only a profile's name may hold a "#". */
export function parseTablePath(tablePath: string): TableAddress {
  const [, profileName = '', region = '', tableName = ''] = /^(.*)#([^#]*)#([^#]*)$/s.exec(tablePath) ?? [];
  return { profileName, region, tableName };
}

export function tablePathOf({ profileName, region, tableName }: TableAddress): string {
  return `${profileName}#${region}#${tableName}`;
}

/** The name of the table, with its place when one of the others has the same name. */
export function tableNameAmong(tablePath: string, others: readonly string[]): string {
  const { profileName, region, tableName } = parseTablePath(tablePath);
  const isAmbiguous = others.some(other => other !== tablePath && parseTablePath(other).tableName === tableName);
  return isAmbiguous ? `${tableName} (${profileName}, ${region})` : tableName;
}

/** The path as the user reads it: "dev / eu-west-1 / orders". */
export function tablePathText(tablePath: string): string {
  const { profileName, region, tableName } = parseTablePath(tablePath);
  return tableName ? `${profileName} / ${region} / ${tableName}` : tablePath;
}
