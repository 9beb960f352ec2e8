/** A free name for something whose own name another one takes, such as "shop (earlier 2)". */
export function earlierName(name: string, isTaken: (name: string) => boolean): string {
  for (let count = 1; ; count++) {
    const free = `${name} (earlier${count > 1 ? ` ${count}` : ''})`;
    if (!isTaken(free)) return free;
  }
}
