import { localEndpointFromProfileName } from '../../../shared/text/localEndpoint';
import { commentText } from './commentText';
import { quoteForTarget } from './escapeForTarget';

interface ProgramAccess {
  profileName: string;
  /** Of a database with an address of its own. */
  endpoint?: string | undefined;
}

/** How a program is run from a command line, fit for a comment and for a shell that it is copied into. */
export function runCommand(command: string, { profileName, endpoint }: ProgramAccess): string {
  return commentText(
    endpoint && localEndpointFromProfileName(profileName)
      ? `${command} (targets the local endpoint ${endpoint}; DynamoDB Local accepts any credentials)`
      : `AWS_PROFILE=${quoteForTarget('bash', profileName)} ${command}`,
  );
}
