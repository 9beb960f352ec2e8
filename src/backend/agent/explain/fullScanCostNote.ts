const MEGABYTE = 1_048_576;
const MS_PER_PAGE = 150;

const grouped = (value: number) => value.toLocaleString('en-US');

/** What reading all of a table or an index costs, roughly. The label says which. */
export function fullScanCostNote(items: number, bytes: number, label: string): string {
  const units = Math.ceil(bytes / 4096) / 2;
  const unitText = units >= 100 ? grouped(Math.round(units)) : String(Number(units.toFixed(1)));
  const pages = Math.max(1, Math.ceil(bytes / MEGABYTE));
  return (
    `Full scan of ${label}: ~${grouped(items)} items, ~${sizeText(bytes)}, ≈ ${unitText} RCU (eventually consistent), ` +
    `≈ ${pages} page${pages === 1 ? '' : 's'} of 1 MB (~${durationText(pages * MS_PER_PAGE)}). ` +
    'A FilterExpression is applied after the read and does not reduce consumed capacity.'
  );
}

function sizeText(bytes: number): string {
  const megabytes = bytes / MEGABYTE;
  if (megabytes >= 100) return `${Math.round(megabytes)} MB`;
  if (megabytes >= 10) return `${megabytes.toFixed(1)} MB`;
  return megabytes >= 0.01 ? `${megabytes.toFixed(2)} MB` : `${Math.round(bytes / 1024)} KB`;
}

function durationText(milliseconds: number): string {
  if (milliseconds < 1_000) return `${Math.round(milliseconds)} ms`;
  const seconds = milliseconds / 1_000;
  if (seconds < 10) return `${seconds.toFixed(1)} s`;
  const whole = Math.round(seconds);
  if (whole < 60) return `${whole} s`;
  const rest = whole % 60;
  return `${Math.floor(whole / 60)} min${rest > 0 ? ` ${rest} s` : ''}`;
}
