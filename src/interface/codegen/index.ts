export { generateTypes } from './types/generateTypes';
export { plainJsonOf } from './types/plainJsonOf';
export { goTypes, pythonTypes, rustTypes, typeScriptTypes } from './types/presets';
