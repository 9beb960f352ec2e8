/*
 * Derives the grid's columns from the model in steps: attribute names, their widths, the
 * attributes without a role in a key, the width of the boxes, and then the groups. Each step is
 * memoized on the results before it, so an edit goes no further than the first steps whose results
 * stay the same.
 */
import { useMemo } from 'react';
import { attributeNamesOf, type DesignerModel } from '../model';
import { otherAttributeNames } from '../otherAttributeNames';
import { useUnchanged } from '../useUnchanged';
import { boxesWidth, columnWidths } from './columnWidths';
import { designerColumns } from './designerColumns';
import type { ColumnGroup, ColumnsInput } from './types';

type GridChoices = Pick<
  ColumnsInput,
  'view' | 'areOtherKeysVisible' | 'isAddingAttribute' | 'isEntityTypeAfterKeys' | 'jsonLength'
>;

/**
 * The columns of the grid. They stay the same objects while an edit leaves them as they are,
 * so that it draws one row again and not all.
 */
export function useDesignerColumns(model: DesignerModel, choices: GridChoices): readonly ColumnGroup[] {
  const { data, indexes, excludedColumns, entityTypeAttributeName } = model;
  const { view, areOtherKeysVisible, isAddingAttribute, isEntityTypeAfterKeys, jsonLength } = choices;
  // A change of data builds a new list and a new widths object even when their contents are equal.
  // Without useUnchanged, each such edit would rebuild all columns.
  const names = useUnchanged(useMemo(() => attributeNamesOf(data), [data]));
  const widths = useUnchanged(useMemo(() => columnWidths(data, names), [data, names]));
  const attributes = useMemo(
    () => otherAttributeNames(names, { indexes, entityTypeAttributeName }),
    [names, indexes, entityTypeAttributeName],
  );
  // A plain number, so an equal result keeps the columns below as they are. Views without boxes
  // get 0 and skip the walk through the rows.
  const width = useMemo(
    () => (view === 'attributes' ? boxesWidth(data, attributes, widths) : 0),
    [view, data, attributes, widths],
  );
  return useMemo(
    () =>
      designerColumns({
        indexes,
        excludedColumns,
        entityTypeAttributeName,
        attributes,
        widths,
        boxesWidth: width,
        view,
        areOtherKeysVisible,
        isAddingAttribute,
        isEntityTypeAfterKeys,
        jsonLength,
      }),
    [
      indexes,
      excludedColumns,
      entityTypeAttributeName,
      attributes,
      widths,
      width,
      view,
      areOtherKeysVisible,
      isAddingAttribute,
      isEntityTypeAfterKeys,
      jsonLength,
    ],
  );
}
