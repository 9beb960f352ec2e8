export { InfrastructureCodeModal } from './infrastructure/dialog/InfrastructureCodeModal';
export { clientOptionsLiteral } from './literals/clientOptionsLiteral';
export { documentClientLiteral } from './literals/documentClientLiteral';
export { runCommand } from './literals/runCommand';
export { CodeGenerationModal } from './snippets/dialog/CodeGenerationModal';
export type { SnippetRequest } from './snippets/SnippetRequest';
export { generateTypes } from './types/generateTypes';
export { plainJsonOf } from './types/plainJsonOf';
export { csharpTypes, goTypes, pythonTypes, rustTypes, typeScriptTypes } from './types/presets';

/** Comes by itself: its forms need a large library. */
export const loadOperationBuilder = async () => (await import('./operations/screen/OperationBuilder')).OperationBuilder;
