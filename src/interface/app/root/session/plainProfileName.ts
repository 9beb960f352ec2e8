/** The name of a profile, which the AWS config file writes as "profile <name>". */
export function plainProfileName(name: string): string {
  return name.replace(/^profile\s+/i, '');
}
