/** How many bytes the text stands for. */
export function base64ByteLength(text: unknown): number {
  if (typeof text !== 'string') return 0;
  const padding = text.endsWith('==') ? 2 : Number(text.endsWith('='));
  return Math.max(0, Math.floor((text.length * 3) / 4) - padding);
}
