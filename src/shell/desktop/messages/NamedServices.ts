/*
 * Keeps services by name and calls them with the page before the caller's arguments.
 */
import type { PageService, PageServices, ShellPage } from '../types';

export class NamedServices implements PageServices {
  readonly #services = new Map<string, PageService>();

  provide(name: string, service: PageService): void {
    // A second service of the same name replaces the first.
    this.#services.set(name, service);
  }

  async call(page: ShellPage, name: string, callArguments: unknown[]): Promise<unknown> {
    const service = this.#services.get(name);
    if (!service) throw new Error(`There is no service "${name}".`);
    return service(page, ...callArguments);
  }
}
