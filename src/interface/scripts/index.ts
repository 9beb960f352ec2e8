export { ScriptRunner } from './ScriptRunner';
export type { Script, ScriptOutcome, TerminalScope } from './scriptMessages';
