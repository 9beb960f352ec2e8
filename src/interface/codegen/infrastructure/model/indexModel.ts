/*
 * Turns one secondary index, from a description or a creation request, into the form the templates
 * read. Key types come from the attribute map the caller has built, and capacity is copied only
 * when the caller says so. The same capacity rule serves whole tables.
 */
import type { IndexProjection, ProvisionedThroughput } from '../../../../shared/protocol/tables';
import type { InfraCapacity, InfraIndexModel } from './InfraTableModel';
import { type AttributeTypes, type KeyElement, splitKeySchema } from './keyAttributes';

export interface IndexRecord {
  IndexName: string;
  KeySchema?: readonly KeyElement[] | undefined;
  Projection?: IndexProjection | undefined;
  ProvisionedThroughput?: ProvisionedThroughput | undefined;
}

/** `provisioned` says whether the index has a capacity of its own. */
export function indexModel(index: IndexRecord, attributeTypes: AttributeTypes, provisioned: boolean): InfraIndexModel {
  const { ProjectionType, NonKeyAttributes = [] } = index.Projection ?? {};
  const projectionType = ProjectionType === 'KEYS_ONLY' || ProjectionType === 'INCLUDE' ? ProjectionType : 'ALL';
  // Spreading `false` adds nothing, so an index without a capacity of its own has no capacity
  // members at all.
  return {
    name: index.IndexName,
    ...splitKeySchema(index.KeySchema, attributeTypes),
    projectionType,
    nonKeyAttributes: projectionType === 'INCLUDE' ? [...NonKeyAttributes] : [],
    ...(provisioned && capacityOf(index.ProvisionedThroughput)),
  };
}

/**
 * Missing throughput gives two undefined members; 5 reads and 0 writes give readCapacity 5 and
 * writeCapacity undefined.
 */
export function capacityOf(throughput: ProvisionedThroughput = {}): InfraCapacity {
  return {
    readCapacity: positiveCapacity(throughput.ReadCapacityUnits),
    writeCapacity: positiveCapacity(throughput.WriteCapacityUnits),
  };
}

/** Tables that are paid by request report a capacity of 0. */
export function positiveCapacity(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;
}
