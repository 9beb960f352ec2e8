/** The keys that run the text of an editor. */
export function executeShortcutLabel(platform = navigator.platform): string {
  return /Mac|iPhone|iPad|iPod/.test(platform) ? '⌘+Enter' : 'Ctrl+Enter';
}
