/*
 * Draws the part of a query that concerns keys: the index, the partition key value and, where the
 * index has a sort key, an operator with its value. It holds no state of its own. The current
 * values come from the query, and edits go out as partial changes, except the choice of an index,
 * which has a callback of its own. The lists under the value fields are gathered from the items of
 * the model.
 */
import { type ReactNode, useMemo } from 'react';
import { ComboBox, NativeSelect } from '../../ui';
import {
  cellOf,
  cellText,
  type DesignerModel,
  type DesignerQuery,
  type DesignerRow,
  SORT_KEY_OPERATORS,
} from '../model';

interface KeyConditionsProps {
  model: DesignerModel;
  query: DesignerQuery;
  onChange: (changes: Partial<DesignerQuery>) => void;
  onIndexChange: (indexName: string) => void;
}

/** The index that a query asks, and what it asks of the keys. */
export function KeyConditions({ model, query, onChange, onIndexChange }: KeyConditionsProps) {
  const { indexes, data } = model;
  // An unknown index name falls back to the first index, so the model must have at least one.
  const index = indexes.find(({ name }) => name === query.currentIndex) ?? indexes[0]!;
  // Both lists are built on every render, because hooks may not depend on whether there is a sort
  // key. Without one the second list is empty and its field is not drawn.
  const partitions = useSuggestions(data, index.hash, query.pkValue);
  const sortKeys = useSuggestions(data, index.sort, query.skValue);
  return (
    <div className="grid grid-cols-[minmax(90px,max-content)_minmax(0,640px)] items-center gap-x-3 gap-y-2">
      <span className="font-medium">Index</span>
      <NativeSelect
        aria-label="Index"
        className="w-56"
        options={indexes.map(({ name }) => name)}
        value={index.name}
        onChange={onIndexChange}
      />
      <KeyName>{index.hash}</KeyName>
      <div className="flex items-center gap-2">
        <span className="w-36 px-2.5 text-soft">=</span>
        <ComboBox
          aria-label="Partition key value"
          placeholder="PK Value"
          className="min-w-0 flex-1"
          options={partitions}
          value={query.pkValue}
          onChange={pkValue => onChange({ pkValue })}
        />
      </div>
      {index.sort && (
        <>
          <KeyName>{index.sort}</KeyName>
          <div className="flex items-center gap-2">
            <NativeSelect
              aria-label="Sort key operator"
              className="w-36"
              options={SORT_KEY_OPERATORS}
              value={query.skOperator}
              onChange={skOperator => onChange({ skOperator })}
            />
            <ComboBox
              aria-label="Sort key value"
              placeholder="SK Value"
              className="min-w-0 flex-1"
              options={sortKeys}
              value={query.skValue}
              onChange={skValue => onChange({ skValue })}
            />
          </div>
        </>
      )}
    </div>
  );
}

function KeyName({ children }: { children: ReactNode }) {
  return (
    <span className="max-w-48 truncate font-medium" title={String(children)}>
      {children}
    </span>
  );
}

/** With more in the list, the field could not keep up with the user. */
const MAX_SUGGESTIONS = 200;

/** The values that an attribute has in the sample items, each once; of very many, those that have the typed text. */
function useSuggestions(rows: readonly DesignerRow[], attribute: string | undefined, typed: string): string[] {
  // Apart from the filter below, so that typing does not read all items again. Blank texts are
  // dropped, as they would be empty suggestions.
  const texts = useMemo(() => {
    const all = attribute ? rows.map(row => cellText(cellOf(row, attribute))) : [];
    return [...new Set(all)].filter(text => text !== '');
  }, [rows, attribute]);
  // The typed text matters only above the limit: 200 texts are all returned whatever is typed,
  // while 201 are cut to those that contain it, in the same case, and then to the first 200.
  return useMemo(
    () =>
      texts.length > MAX_SUGGESTIONS ? texts.filter(text => text.includes(typed)).slice(0, MAX_SUGGESTIONS) : texts,
    [texts, typed],
  );
}
