/* What backups, and the tables that come out of them, may be called, and what they are called by default. */

const MAX_LENGTH = 255;

/** Why this cannot be a name, in a sentence that begins with the label; nothing when it can. Blanks around it are no fault. */
export function validateBackupName(text: string, label: string): string | undefined {
  const name = text.trim();
  if (!name) return `${label} is required.`;
  if (name.length < 3 || name.length > MAX_LENGTH) return `${label} must be between 3 and 255 characters long.`;
  if (/^[\w.-]+$/.test(name)) return undefined;
  return `${label} may only contain letters, numbers, underscores, hyphens and dots.`;
}

export function defaultBackupName(tableName: string, now: Date): string {
  const seconds = String(now.getSeconds()).padStart(2, '0');
  return withEnding(tableName, `-${minuteText(now)}${seconds}`);
}

/** For the table that a backup is restored into. */
export function defaultRestoreName(tableName: string, now: Date): string {
  return withEnding(tableName, `-restored-${minuteText(now)}`);
}

function withEnding(tableName: string, ending: string): string {
  return tableName.slice(0, MAX_LENGTH - ending.length) + ending;
}

/** The local time as in "20250314-0905". */
function minuteText(time: Date): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const date = `${time.getFullYear()}${two(time.getMonth() + 1)}${two(time.getDate())}`;
  return `${date}-${two(time.getHours())}${two(time.getMinutes())}`;
}
