/*
 * Renders the panel that searches a table's vector indexes by text, by pasted vector or by a
 * similar item. State and requests live in the one useSemanticSearch call, and the panel draws
 * what that state holds: a failure, a spinner until the first list of indexes arrives, setup help
 * for an empty list, the form and the matches. The form gets the whole state object, so its
 * controls and the matches' "find similar" work on the same draft. Edits only change that draft;
 * requests go out at mounting, on Refresh indexes and on Search.
 */
import RefreshCw from 'lucide-react/icons/refresh-cw';
import type { Item } from '../../../shared/values';
import { Button, Heading, HelperText, NativeSelect, NumberInput, Spinner, Tabs } from '../../ui';
import { FilterFields } from './FilterFields';
import { IndexFacts } from './IndexFacts';
import { IndexSetup } from './IndexSetup';
import { QueryFields } from './QueryFields';
import { SearchFailure } from './SearchFailure';
import { SearchMatches } from './SearchMatches';
import { type SearchDraft, useSemanticSearch } from './useSemanticSearch';

/**
 * The ids are the draft's modes, which is why the form may cast a tab's id back to a mode. The
 * form leaves out the `item` entry until there is a source item to take a vector from.
 */
const MODES: { id: SearchDraft['mode']; label: string }[] = [
  { id: 'text', label: 'Text search' },
  { id: 'vector', label: 'Paste vector' },
  { id: 'item', label: 'Find similar' },
];

export interface SemanticSearchProps {
  /**
   * Each request reads the current path, but the indexes load by themselves only at mounting, so
   * another table needs a newly mounted panel.
   */
  tablePath: string;
  /** To find others like it. */
  sourceItem?: Item | undefined;
}

/** Finds items of a table by what they mean, in the table's vector indexes. */
export function SemanticSearch({ tablePath, sourceItem: givenItem }: SemanticSearchProps) {
  const state = useSemanticSearch(tablePath, givenItem);
  // `indexes` stays undefined until a describe succeeds and is an empty list for a table without
  // any, so "not known yet" and "none" look different below. The failure is keyed by its text:
  // another message mounts a fresh SearchFailure.
  const { indexes, isBusy, failure } = state;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-start gap-2">
        <div className="mr-auto">
          <Heading>Semantic search</Heading>
          <HelperText>Search by meaning. Discover related items in your DynamoDB vector indexes.</HelperText>
        </div>
        <Button size="xs" icon={RefreshCw} isDisabled={isBusy} onClick={() => void state.loadIndexes()}>
          Refresh indexes
        </Button>
      </div>
      {failure && <SearchFailure key={failure.error} failure={failure} />}
      {!indexes && isBusy && <Spinner label="Loading vector indexes…" />}
      {indexes?.length === 0 && <IndexSetup />}
      {indexes && <SearchForm state={state} />}
      {state.result && <SearchMatches result={state.result} isBusy={isBusy} onFindSimilar={state.findSimilar} />}
    </div>
  );
}

function SearchForm({ state }: { state: ReturnType<typeof useSemanticSearch> }) {
  const { indexes = [], index, sourceItem, draft, isBusy, edit } = state;
  // An empty list leaves no index chosen, and the setup help then stands alone. Everything below
  // may rely on an index.
  if (!index) return null;
  return (
    <>
      <div className="flex flex-wrap items-end gap-4">
        <NativeSelect
          label="Vector index"
          options={indexes.map(({ IndexName = '', IndexStatus }) => ({
            value: IndexName,
            label: `${IndexName}, ${IndexStatus}`,
          }))}
          value={index.IndexName ?? ''}
          onChange={name => state.chooseIndex(indexes.find(({ IndexName }) => IndexName === name))}
          isDisabled={isBusy}
        />
        <NumberInput
          label="Number of results"
          className="w-36"
          step={1}
          value={draft.resultCount}
          onChange={resultCount => edit({ resultCount })}
          isDisabled={isBusy}
        />
      </div>
      <IndexFacts index={index} />
      <Tabs
        aria-label="Semantic query mode"
        type="button-border"
        items={MODES.filter(({ id }) => id !== 'item' || sourceItem)}
        value={draft.mode}
        onChange={id => state.chooseMode(id as SearchDraft['mode'])}
      />
      <QueryFields draft={draft} index={index} sourceItem={sourceItem} isBusy={isBusy} onEdit={edit} />
      {index.SearchSchema && index.SearchSchema.length > 0 && (
        <FilterFields
          schema={index.SearchSchema}
          filters={draft.filters}
          onChange={filters => edit({ filters })}
          isDisabled={isBusy}
        />
      )}
      <div className="flex flex-wrap items-center gap-3">
        <Button variant="accent" isLoading={isBusy} isDisabled={!state.canSearch} onClick={() => void state.search()}>
          Search
        </Button>
        <HelperText>Up to 100 approximate nearest matches. Returns attributes projected into the index.</HelperText>
      </div>
    </>
  );
}
