export { InfrastructureCodeModal } from './infrastructure/dialog/InfrastructureCodeModal';
export { OperationBuilder } from './operations/screen/OperationBuilder';
export { CodeGenerationModal } from './snippets/dialog/CodeGenerationModal';
export type { SnippetRequest } from './snippets/SnippetRequest';
export { generateTypes } from './types/generateTypes';
export { plainJsonOf } from './types/plainJsonOf';
export { csharpTypes, goTypes, pythonTypes, rustTypes, typeScriptTypes } from './types/presets';
