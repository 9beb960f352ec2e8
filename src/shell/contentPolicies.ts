/** What the page may load, whoever shows it: nothing but its own files and messages. */
export function pagePolicy(socketOrigin: string): string {
  return [
    "default-src 'none'",
    "script-src 'self'",
    "worker-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    "img-src 'self' data:",
    `connect-src 'self' ${socketOrigin}`,
  ].join('; ');
}

/**
 * Policies of files that need others, by the start of their paths. The script worker runs what users write: it reaches no
 * address but the one for modules, where there is one.
 */
export function policiesOfFiles(modulesAddress?: string): Record<string, string> {
  const connections = modulesAddress ? `; connect-src ${modulesAddress}` : '';
  return { '/assets/scriptWorker-': `default-src 'none'; script-src 'unsafe-eval'${connections}` };
}
