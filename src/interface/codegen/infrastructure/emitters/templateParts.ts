import { quoteForTarget } from '../../literals/escapeForTarget';
import { pascalCaseName } from '../../literals/names';
import type { InfraCapacity, InfraTableModel } from '../model/InfraTableModel';

export interface InfrastructureOptions {
  /** What becomes of the table when its stack is deleted; "RETAIN" unless given. */
  removalPolicy?: 'RETAIN' | 'DESTROY' | undefined;
  /** On unless it is switched off. */
  comments?: boolean | undefined;
}

const DEFAULT_CAPACITY = 5;

/** A string in double quotes, which TypeScript, Python and YAML read alike. */
export function quotedLiteral(value?: string): string {
  return quoteForTarget('js', value);
}

export function quotedList(values: readonly string[]): string {
  return `[${values.map(quotedLiteral).join(', ')}]`;
}

/**
 * A table names the key of its encryption also when that is AWS's own, which a template must not name. To leave out every
 * key would be worse: the new table would lose the key that its owner manages.
 */
export function keyNotes(sign: string, { kmsKeyArn }: InfraTableModel, remedy: string): string[] {
  return kmsKeyArn ? [`${sign} If the KMS key is AWS's own ("alias/aws/dynamodb"), ${remedy}.`] : [];
}

/** Names the table among the resources of a stack. */
export function tableIdOf({ tableName }: InfraTableModel): string {
  return `${pascalCaseName(tableName)}Table`;
}

/** Read and write units of the table or of one of its indexes; nothing when the table is paid by request. */
export function capacityUnits(model: InfraTableModel, index: InfraCapacity = model) {
  if (model.billingMode !== 'PROVISIONED') return undefined;
  return {
    read: index.readCapacity ?? model.readCapacity ?? DEFAULT_CAPACITY,
    write: index.writeCapacity ?? model.writeCapacity ?? DEFAULT_CAPACITY,
  };
}
