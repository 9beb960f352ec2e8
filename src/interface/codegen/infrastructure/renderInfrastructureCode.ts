import { renderCdkPython } from './emitters/renderCdkPython';
import { renderCdkTypeScript } from './emitters/renderCdkTypeScript';
import { renderCloudFormation } from './emitters/renderCloudFormation';
import { renderTerraform } from './emitters/renderTerraform';
import type { InfrastructureOptions } from './emitters/templateParts';
import type { InfraTableModel } from './model/InfraTableModel';

/** What a table can be written for. The first is offered first. */
export const INFRASTRUCTURE_TARGETS = [
  { id: 'cdk-ts', label: 'AWS CDK (TypeScript)', language: 'typescript', render: renderCdkTypeScript },
  { id: 'cdk-python', label: 'AWS CDK (Python)', language: 'python', render: renderCdkPython },
  { id: 'cloudformation', label: 'CloudFormation (YAML)', language: 'yaml', render: renderCloudFormation },
  { id: 'terraform', label: 'Terraform (HCL)', language: 'hcl', render: renderTerraform },
] as const;

export type InfrastructureTargetId = (typeof INFRASTRUCTURE_TARGETS)[number]['id'];

/** The definition of the table, ready to be deployed. Fails for a target that is not in the list. */
export function renderInfrastructureCode(
  model: InfraTableModel,
  targetId: string,
  options?: InfrastructureOptions,
): string {
  const target = INFRASTRUCTURE_TARGETS.find(({ id }) => id === targetId);
  if (!target) throw new Error(`Unsupported infrastructure target: ${targetId}`);
  return target.render(model, options);
}
