/** Opens a web or mail address in a tab of its own, which learns nothing of this one. */
export function openExternalLink(address: string): void {
  const { protocol, href } = new URL(address);
  if (!['https:', 'http:', 'mailto:'].includes(protocol)) {
    throw new Error('This link type is not supported in browser mode');
  }
  window.open(href, '_blank', 'noopener,noreferrer');
}
