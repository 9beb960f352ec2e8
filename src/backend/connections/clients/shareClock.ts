/** How many milliseconds AWS is ahead of the clock of this computer. */
let offset = 0;

/** The time by which AWS judges whether keys have expired, as far as it is known. */
export const awsTime = () => Date.now() + offset;

/**
 * Has a client of AWS sign with the time that AWS told any of them last. Each would otherwise be refused once when the
 * clock of the computer is wrong, and one that doesn't repeat its requests would take the keys for invalid.
 */
export function shareClock({ config }: { config: object }): void {
  Object.defineProperty(config, 'systemClockOffset', {
    get: () => offset,
    set: (value: number) => {
      offset = value;
    },
  });
}
