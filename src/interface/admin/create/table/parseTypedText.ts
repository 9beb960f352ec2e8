import { projectedAttributesOf } from '../../../../shared/tableSettings/validateGsiDraft';

/** Reads the digits and nothing else, so that no unit, blank or sign gets in the way. Without digits it is 0. */
export function parseCapacityUnits(text: string): number {
  return Number(text.replace(/\D/g, ''));
}

/** Names between commas, each once. */
export function parseAttributeList(text: string): string[] {
  return projectedAttributesOf({ projection: { type: 'INCLUDE', nonKeyAttributes: text.split(',') } });
}
