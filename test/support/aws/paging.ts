/** One page of a list, and where the next one starts when there is one. */
export function pageOf<T>(all: readonly T[], start: number, limit: number): { page: T[]; next?: number } {
  const page = all.slice(start, start + limit);
  return start + limit < all.length ? { page, next: start + limit } : { page };
}
