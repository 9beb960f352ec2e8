/*
 * Puts the keys, projection and size of an index into short texts for display.
 */
import type { IndexSnapshot, ProjectedAttributes } from '../../../../shared/protocol/tableSettings';

export function indexKeysText({ keySchema }: Pick<IndexSnapshot, 'keySchema'>): string {
  return keySchema
    .map(({ attributeName, keyType }) => `${attributeName} (${keyType === 'HASH' ? 'PK' : 'SK'})`)
    .join(', ');
}

export function projectionText({ type, nonKeyAttributes = [] }: ProjectedAttributes): string {
  return type === 'INCLUDE' ? `INCLUDE ${nonKeyAttributes.join(', ')}` : type;
}

/**
 * Steps by 1024, each bound belonging to the next unit: 1023 gives "1023 B", 1024 gives "1.0 KB"
 * and 1536 gives "1.5 KB". Larger sizes stay in GB.
 */
export function formatIndexSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 ** 2) return `${(bytes / 1024).toFixed(1)} KB`;
  if (bytes < 1024 ** 3) return `${(bytes / 1024 ** 2).toFixed(1)} MB`;
  return `${(bytes / 1024 ** 3).toFixed(2)} GB`;
}
