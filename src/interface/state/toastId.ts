/** The same notification gets the same id, so that it stands on the screen once. */
export function toastId(kind: string, parts: readonly (string | boolean | undefined)[]): string {
  const text = `${kind}:${parts.map(part => part ?? '').join('|')}`;
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return `${kind}-${(hash >>> 0).toString(36)}`;
}
