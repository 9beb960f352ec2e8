/** The proxies that the usual variables name, in the way of the AWS tools: one for each kind of address. */
export interface EnvironmentProxies {
  http?: string | undefined;
  https?: string | undefined;
  /** Whether requests to the host go out directly. */
  isExempt(host: string, port: number): boolean;
}

export function readEnvironmentProxies(environment: NodeJS.ProcessEnv = process.env): EnvironmentProxies {
  // Where both spellings are set, the lower case one counts for all tools that know it.
  const read = (name: string) => (environment[name.toLowerCase()] || environment[name])?.trim() ?? '';
  const exemptions = read('NO_PROXY')
    .split(/[\s,]+/)
    .filter(Boolean)
    .map(toExemption);
  return {
    http: toAddress(read('HTTP_PROXY')),
    https: toAddress(read('HTTPS_PROXY')),
    isExempt: (host, port) => isThisMachine(host) || exemptions.some(covers => covers(host.toLowerCase(), port)),
  };
}

/** Tools also take a proxy without the kind of its address. */
function toAddress(proxy: string): string | undefined {
  return proxy && !/^\w+:\/\//.test(proxy) ? `http://${proxy}` : proxy || undefined;
}

/** Also as it is called inside a container. A proxy would look for such an address on its own machine. */
function isThisMachine(host: string): boolean {
  return /(^|\.)localhost$|^127\.|^\[?::1\]?$|^host\.docker\.internal$/i.test(host);
}

/** "*" means every host; a name also means all that end in it, with or without a dot or "*." before it. */
function toExemption(entry: string): (host: string, port: number) => boolean {
  const [, name = '', port] = /^(?:\*?\.)?(.*?)(?::(\d+))?$/.exec(entry.toLowerCase()) ?? [];
  return (host, hostPort) =>
    (name === '*' || host === name || host.endsWith(`.${name}`)) && (port === undefined || Number(port) === hostPort);
}
