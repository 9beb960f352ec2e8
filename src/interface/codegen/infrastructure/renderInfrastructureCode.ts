import { renderCdkPython } from './emitters/renderCdkPython';
import { renderCdkTypeScript } from './emitters/renderCdkTypeScript';
import { renderCloudFormation } from './emitters/renderCloudFormation';
import { renderTerraform } from './emitters/renderTerraform';
import type { InfrastructureOptions } from './emitters/templateParts';
import type { InfraTableModel } from './model/InfraTableModel';

/** What a table can be written for. The first is offered first. */
export const INFRASTRUCTURE_TARGETS = [
  { id: 'cdk-ts', label: 'AWS CDK (TypeScript)', extension: 'ts', language: 'typescript' },
  { id: 'cdk-python', label: 'AWS CDK (Python)', extension: 'py', language: 'python' },
  { id: 'cloudformation', label: 'CloudFormation (YAML)', extension: 'yaml', language: 'yaml' },
  { id: 'terraform', label: 'Terraform (HCL)', extension: 'tf', language: 'hcl' },
] as const;

export type InfrastructureTargetId = (typeof INFRASTRUCTURE_TARGETS)[number]['id'];

const renderers = new Map<string, (model: InfraTableModel, options?: InfrastructureOptions) => string>([
  ['cdk-ts', renderCdkTypeScript],
  ['cdk-python', renderCdkPython],
  ['cloudformation', renderCloudFormation],
  ['terraform', renderTerraform],
]);

/** The definition of the table, ready to be deployed. Fails for a target that is not in the list. */
export function renderInfrastructureCode(
  model: InfraTableModel,
  targetId: string,
  options?: InfrastructureOptions,
): string {
  const render = renderers.get(targetId);
  if (!render) throw new Error(`Unsupported infrastructure target: ${targetId}`);
  return render(model, options);
}
