/** The same colour for the same name, everywhere and always. */
export function profileColor(profileName: string): string {
  let hash = 0;
  for (let index = 0; index < profileName.length; index++) {
    hash = (Math.imul(31, hash) + profileName.charCodeAt(index)) | 0;
  }
  return `hsl(${Math.abs(hash) % 360}, 55%, 48%)`;
}
