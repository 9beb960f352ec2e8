/*
 * Shows a table of the attributes that differ between two images of an item, with their values
 * before and after. `diffStreamImages` does the comparing; this drops the unchanged entries and
 * colours the rest by kind. With no rows left, a single line tells whether the images are the same
 * or one is absent.
 */
import { displayValue, type Item } from '../../../shared/values';
import { classNames, PanelFrame } from '../../ui';
import { diffStreamImages, type StreamImageChange } from './diffStreamImages';

/**
 * `added` has no entry, as there is no earlier value to style.
 */
const beforeLook: Partial<Record<StreamImageChange['kind'], string>> = {
  removed: 'text-bad line-through',
  changed: 'text-faint',
};
/**
 * `removed` has no entry, as nothing is left to style on this side.
 */
const afterLook: Partial<Record<StreamImageChange['kind'], string>> = {
  added: 'bg-good-tint text-good',
  changed: 'bg-info-tint text-info',
};

export interface StreamImageDiffProps {
  oldImage: Item | undefined;
  newImage: Item | undefined;
}

/** What a change did to the attributes of an item. */
export function StreamImageDiff({ oldImage, newImage }: StreamImageDiffProps) {
  // Tests for undefined, so an image without attributes still counts as present. Maps are compared
  // one level deep: `a` going from {x: 1, y: 2} to {x: 1, y: 3} makes one row, `a.y`.
  const hasBoth = oldImage !== undefined && newImage !== undefined;
  // One image alone would look like an item that came into being.
  const changes = hasBoth ? diffStreamImages(oldImage, newImage).filter(({ kind }) => kind !== 'unchanged') : [];
  return (
    <PanelFrame className="bg-ground">
      <table className="w-full table-fixed text-left text-bar">
        <thead className="bg-panel text-faint">
          <tr>
            {['Attribute', 'Before', 'After'].map(title => (
              <th key={title} className="px-3 py-1.5 font-medium">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="font-code">
          {changes.map(({ path, kind, before, after }) => (
            <tr key={path} className="border-line border-t align-top wrap-anywhere">
              <td className="px-3 py-1.5">{path}</td>
              <td className={classNames('px-3 py-1.5', beforeLook[kind])}>{displayValue(before)}</td>
              <td className={classNames('px-3 py-1.5', afterLook[kind])}>{displayValue(after)}</td>
            </tr>
          ))}
          {changes.length === 0 && (
            <tr className="border-line border-t">
              <td colSpan={3} className="px-3 py-1.5 font-ui text-soft">
                {hasBoth
                  ? 'Images are identical.'
                  : 'Enable NEW_AND_OLD_IMAGES on the stream to see attribute changes.'}
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </PanelFrame>
  );
}
