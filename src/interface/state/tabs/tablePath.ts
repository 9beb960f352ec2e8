/**
 * Splits a table path into its parts and joins them again. An empty path gives three empty parts;
 * anything behind a third `#` is ignored.
 */
export interface TableAddress {
  profileName: string;
  region: string;
  tableName: string;
}

/** Reads "<profile>#<region>#<table>"; a part that is missing is empty. */
export function parseTablePath(tablePath: string): TableAddress {
  const [profileName = '', region = '', tableName = ''] = tablePath.split('#');
  return { profileName, region, tableName };
}

export function tablePathOf({ profileName, region, tableName }: TableAddress): string {
  return `${profileName}#${region}#${tableName}`;
}
