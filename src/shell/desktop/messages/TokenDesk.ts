/**
 * Brings together a page, which tells its token through the browser, and the socket that comes with the same token.
 * Either may be first. A token serves once, and only for a short time.
 */
export class TokenDesk<Page> {
  readonly #waiting = new Map<string, (other: Page | undefined) => void>();
  readonly #announced = new Map<string, Page>();

  constructor(private readonly patience = 10_000) {}

  announce(token: string, page: Page): void {
    const waiting = this.#waiting.get(token);
    if (waiting) waiting(page);
    else {
      this.#announced.set(token, page);
      setTimeout(() => this.#announced.delete(token), this.patience).unref();
    }
  }

  /** The page with this token; nothing when there is none, or when it was already claimed. */
  async claim(token: string): Promise<Page | undefined> {
    const page = this.#announced.get(token);
    if (page !== undefined) {
      this.#announced.delete(token);
      return page;
    }
    if (this.#waiting.has(token)) return undefined;
    return new Promise(resolve => {
      const timer = setTimeout(() => settle(undefined), this.patience);
      const settle = (found: Page | undefined) => {
        clearTimeout(timer);
        this.#waiting.delete(token);
        resolve(found);
      };
      this.#waiting.set(token, settle);
    });
  }
}
