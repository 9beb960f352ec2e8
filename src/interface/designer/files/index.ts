export { toWorkbenchModel } from './export/toWorkbenchModel';
export { importModelFileText } from './import/importDesignerFile';
export { importModelState } from './import/importModelState';
export { toolboxModelCode } from './toolbox/toolboxModelCode';
export type { ModelSchema, WorkbenchModel } from './types';
