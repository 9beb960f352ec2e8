import type { ItemPath } from '../../../../../shared/values';

/** The key of an entry, or its position in a list. */
export function KeyView({ path, id }: { path: ItemPath; id?: string }) {
  const step = path.at(-1);
  const look = typeof step === 'number' ? 'font-code text-bar text-faint' : 'font-medium';
  return (
    <span id={id} title={path.join('.')} className={`truncate leading-7 ${look}`}>
      {step}
    </span>
  );
}
