import { kebabCaseName, snakeCaseName } from '../../literals/names';
import type { InfrastructureTargetId } from '../renderInfrastructureCode';

/** The name that a file with the table has in the style of the target. */
export function infrastructureFileName(target: InfrastructureTargetId, tableName: string): string {
  switch (target) {
    case 'cdk-ts':
      return `${kebabCaseName(`${tableName} table stack`)}.ts`;
    case 'cdk-python':
      return `${snakeCaseName(`${tableName} table stack`)}.py`;
    case 'cloudformation':
      return `${kebabCaseName(tableName) || 'table'}.yaml`;
    case 'terraform':
      return `${snakeCaseName(kebabCaseName(tableName) ? tableName : 'table')}.tf`;
  }
}
