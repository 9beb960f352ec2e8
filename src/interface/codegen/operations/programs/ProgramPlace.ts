import { commentText } from '../../literals/commentText';
import { quoteForTarget } from '../../literals/escapeForTarget';

/** Where a program finds its table. */
export interface ProgramPlace {
  profileName: string;
  region: string;
  /** Of a database on the user's own machine. */
  endpoint?: string | undefined;
}

/** How the program is run from a command line, fit for a comment. */
export function runNote(command: string, { profileName, endpoint }: ProgramPlace): string {
  return commentText(
    endpoint
      ? `Run with: ${command} (targets the local endpoint ${endpoint}; DynamoDB Local accepts any credentials)`
      : `Run with: AWS_PROFILE=${quoteForTarget('bash', profileName)} ${command}`,
  );
}
