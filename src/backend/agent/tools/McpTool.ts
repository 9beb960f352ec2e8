import type { z } from 'zod';
import type { ProfilesSource } from './profilesSource';
import type { ReportedWrite } from './reportWrites';

export interface ToolContext {
  source: ProfilesSource;
  /** Fails when the user does not allow writes at this moment. Ask it again right before each write. */
  checkWriteAccess(name: string): void;
  /** Those that were made together come together. */
  reportWrites(...writes: ReportedWrite[]): void;
  /** Of the items in one result, as characters of JSON. */
  maxPayloadLength: number;
}

export interface McpTool<Inputs extends z.ZodRawShape = z.ZodRawShape> {
  name: string;
  title: string;
  description: string;
  /** "any" reads or writes, as its input says. */
  access: 'read' | 'write' | 'any';
  inputs: Inputs;
  /** Gives the record that the agent gets. Members without a value are left out. */
  run(input: z.output<z.ZodObject<Inputs>>, context: ToolContext): object | Promise<object>;
}

/** Takes the type of the input from its description. */
export function defineTool<Inputs extends z.ZodRawShape>(tool: McpTool<Inputs>): McpTool {
  return tool as unknown as McpTool;
}
