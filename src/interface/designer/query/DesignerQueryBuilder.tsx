/*
 * Lets the user edit a query on the sample items: key conditions on top, filters below, then
 * buttons to add, save and reset. The query belongs to the parent; each edit here produces a new
 * query object and hands it up. The chosen index lives both in the query and in the model, so
 * choosing one reports to two callbacks.
 */
import Plus from 'lucide-react/icons/plus';
import { Button, ButtonRow, SectionLabel } from '../../ui';
import {
  attributeNamesOf,
  type DesignerFilterExpression,
  type DesignerModel,
  type DesignerQuery,
  newFilterExpression,
  selectedIndexOf,
} from '../model';
import { FilterExpressionRow } from './FilterExpressionRow';
import { KeyConditions } from './KeyConditions';
import { newDesignerQuery } from './newDesignerQuery';
import { SaveQueryForm } from './SaveQueryForm';

interface DesignerQueryBuilderProps {
  model: DesignerModel;
  query: DesignerQuery;
  onChange: (query: DesignerQuery) => void;
  onIndexChange: (indexName: string) => void;
}

/** Asks the sample items like a table. The grid follows every key. */
export function DesignerQueryBuilder({ model, query, onChange, onIndexChange }: DesignerQueryBuilderProps) {
  const { data, modelName } = model;
  // Merges into the query of the current render. Two calls in the same event would both start from
  // it, and the second would undo the first, so related changes belong in one call.
  const change = (changes: Partial<DesignerQuery>) => onChange({ ...query, ...changes });
  // These keys follow the index selected in the model, not `query.currentIndex`.
  const { hash, sort } = selectedIndexOf(model);
  // The keys have conditions of their own above, so filters do not suggest them.
  const attributes = attributeNamesOf(data).filter(name => name !== hash && name !== sort);

  // Both calls are needed: the first stores the index in the query, the second lets the parent
  // follow in the model.
  function chooseIndex(currentIndex: string): void {
    change({ currentIndex });
    onIndexChange(currentIndex);
  }
  // Without `changed` the filter is removed. Replacing happens in place, so the other rows keep
  // their order.
  function changeFilter(id: string, changed?: DesignerFilterExpression): void {
    const filterExpressions = query.filterExpressions.flatMap(filter => {
      if (filter.id !== id) return [filter];
      return changed ? [changed] : [];
    });
    change({ filterExpressions });
  }

  // The key on the save form makes React start it afresh for another model, so nothing typed for
  // the previous one remains. Resetting replaces the whole query, filters included, instead of
  // merging.
  return (
    <section
      aria-label="Query"
      className="flex max-h-[45%] shrink-0 flex-col gap-2 overflow-y-auto border-line border-b p-3"
    >
      <KeyConditions model={model} query={query} onChange={change} onIndexChange={chooseIndex} />
      {query.filterExpressions.length > 0 && <SectionLabel className="mt-1">Filter Expressions</SectionLabel>}
      {query.filterExpressions.map(expression => (
        <FilterExpressionRow
          key={expression.id}
          expression={expression}
          attributes={attributes}
          onChange={changed => changeFilter(expression.id, changed)}
          onRemove={() => changeFilter(expression.id)}
        />
      ))}
      <ButtonRow className="justify-start">
        <Button
          size="xs"
          icon={Plus}
          onClick={() => change({ filterExpressions: [...query.filterExpressions, newFilterExpression()] })}
        >
          Add Filter Expression
        </Button>
        <SaveQueryForm key={modelName} modelName={modelName} query={query} />
        <Button size="xs" variant="ghost" onClick={() => onChange({ ...newDesignerQuery(model) })}>
          Reset Query
        </Button>
      </ButtonRow>
    </section>
  );
}
