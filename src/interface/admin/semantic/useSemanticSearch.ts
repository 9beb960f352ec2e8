/*
 * Holds the state of a semantic search and turns it into requests. Mounting loads the indexes,
 * loading picks one through chooseIndex, edits change the draft, and search sends the draft with
 * the query that queryOf makes of it. Both requests pass through `ask`, which keeps the busy flag
 * and the failure. Filters belong to an index and a source item, so a change of either replaces
 * them and drops the result.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import {
  EMBEDDING_DIMENSIONS,
  type EmbeddingModelId,
  type VectorIndexDescription,
  type VectorQuery,
  type VectorSearchFailure,
  type VectorSearchFilter,
  type VectorSearchRequest,
  type VectorSearchResult,
} from '../../../shared/protocol/tableTools';
import type { Item, NumberTag } from '../../../shared/values';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import { isUsable, partitionFiltersOf, vectorOfItem } from './vectorIndexes';

/** What the user has filled in. */
export interface SearchDraft {
  /**
   * `item` exists only on this side: queryOf sends it as a `vector` query with the source item's
   * vector.
   */
  mode: 'text' | 'vector' | 'item';
  text: string;
  modelId: EmbeddingModelId;
  normalize: boolean;
  /** The indexed vectors were made by the same model in the same way. */
  isModelConfirmed: boolean;
  /**
   * Kept as typed and parsed only when a search starts.
   */
  vectorText: string;
  filters: readonly VectorSearchFilter[];
  resultCount: number;
}

const EMPTY_DRAFT: SearchDraft = {
  mode: 'text',
  text: '',
  modelId: 'amazon.titan-embed-text-v2:0',
  normalize: true,
  isModelConfirmed: false,
  vectorText: '',
  filters: [],
  resultCount: 10,
};

/** A search in the vector indexes of a table, which may start from an item. One request runs at a time. */
export function useSemanticSearch(tablePath: string, givenItem: Item | undefined) {
  const [indexes, setIndexes] = useState<readonly VectorIndexDescription[]>();
  const [index, setIndex] = useState<VectorIndexDescription>();
  const [sourceItem, setSourceItem] = useState(givenItem);
  const [draft, setDraft] = useState<SearchDraft>({ ...EMPTY_DRAFT, mode: givenItem ? 'item' : 'text' });
  // True from the start, because the first load follows right after mounting; the first render can
  // show its spinner at once.
  const [isBusy, setBusy] = useState(true);
  const [failure, setFailure] = useState<VectorSearchFailure>();
  const [result, setResult] = useState<VectorSearchResult>();
  // Merges into the latest draft rather than the rendered one, so several edits in one event do
  // not undo each other.
  const edit = (changes: Partial<SearchDraft>) => setDraft(known => ({ ...known, ...changes }));

  /** Gives nothing when the request fails, which is shown. */
  async function ask(createRequest: () => VectorSearchRequest, noAnswer: string) {
    setBusy(true);
    setFailure(undefined);
    try {
      // The request is built inside the try: a pasted vector that cannot be parsed throws here, is
      // shown like a failed call, and nothing is sent.
      const reply = await platform.channelClient.invoke('VECTOR_SEARCH_REQUEST', createRequest());
      if (reply && reply.error === undefined) return reply;
      setFailure(reply ?? { error: noAnswer });
    } catch (problem) {
      setFailure({ error: safeErrorMessage(problem) });
    } finally {
      setBusy(false);
    }
    return undefined;
  }

  async function loadIndexes(): Promise<void> {
    const reply = await ask(() => ({ tablePath, action: 'describe' }), 'No index response received.');
    if (!reply || !('indexes' in reply)) return;
    setIndexes(reply.indexes);
    // A usable index that holds a vector of the source item's length goes first, then the index
    // chosen before, then the first one. The earlier choice is found by name, since a reload
    // brings new objects.
    const fitting = reply.indexes.find(known => isUsable(known) && vectorOfItem(sourceItem, known));
    const sameAsBefore = reply.indexes.find(({ IndexName }) => IndexName === index?.IndexName);
    chooseIndex(fitting ?? sameAsBefore ?? reply.indexes[0]);
  }
  // The effect event lets the effect run once with no dependencies, although loadIndexes is a new
  // function on each render.
  const loadAtFirst = useEffectEvent(loadIndexes);
  useEffect(() => void loadAtFirst(), []);

  function chooseIndex(chosen: VectorIndexDescription | undefined): void {
    setIndex(chosen);
    // The old filters name attributes of the old index, and the confirmation spoke of that index's
    // vectors, so neither may carry over.
    edit({ filters: chosen ? partitionFiltersOf(sourceItem, chosen) : [], isModelConfirmed: false });
    setResult(undefined);
  }

  async function search(): Promise<void> {
    if (!index) return;
    setResult(undefined);
    const { filters, resultCount } = draft;
    const reply = await ask(
      () => ({
        tablePath,
        action: 'search',
        indexName: index.IndexName ?? '',
        topK: resultCount || 0,
        filters: [...filters],
        ...queryOf(draft, vectorOfItem(sourceItem, index)),
      }),
      'No search response received.',
    );
    if (reply && 'results' in reply) setResult(reply);
  }

  return {
    indexes,
    index,
    sourceItem,
    draft,
    isBusy,
    failure,
    result,
    edit,
    loadIndexes,
    chooseIndex,
    search,
    canSearch: index !== undefined && isUsable(index) && isComplete(draft, index, sourceItem),
    chooseMode: (mode: SearchDraft['mode']) => {
      // The tabs stay clickable during a request. Without this guard, a result could arrive under
      // a mode that it was not asked in.
      if (isBusy) return;
      edit({ mode });
      setResult(undefined);
    },
    /** The search itself waits for the user, who may want other filters. */
    findSimilar: (item: Item) => {
      setSourceItem(item);
      edit({ mode: 'item', filters: index ? partitionFiltersOf(item, index) : [] });
      setResult(undefined);
    },
  };
}

export function servesDimensions(modelId: EmbeddingModelId, { Dimensions }: VectorIndexDescription): boolean {
  // Widened to `unknown` so that `includes` accepts a missing Dimensions, which then counts as not
  // served.
  const served: readonly unknown[] = EMBEDDING_DIMENSIONS[modelId];
  return served.includes(Dimensions);
}

function isComplete(draft: SearchDraft, index: VectorIndexDescription, sourceItem: Item | undefined): boolean {
  const { mode, text, modelId, isModelConfirmed } = draft;
  // The text is not looked at here; a bad one fails in readVector once the search starts.
  if (mode === 'vector') return true;
  if (mode === 'item') return vectorOfItem(sourceItem, index) !== undefined;
  // Text needs all three: the confirmation, more than blanks, and a model that can make vectors of
  // the index's length.
  return isModelConfirmed && text.trim() !== '' && servesDimensions(modelId, index);
}

function queryOf(draft: SearchDraft, vectorOfSource: unknown): VectorQuery {
  const { mode, text, modelId, normalize, isModelConfirmed: modelConfirmed, vectorText } = draft;
  if (mode === 'text') return { mode, text, modelId, normalize, modelConfirmed };
  // The backend looks at every element.
  const vector = (mode === 'item' ? vectorOfSource : readVector(vectorText)) as (number | NumberTag)[];
  return { mode: 'vector', vector };
}

function readVector(text: string): unknown {
  try {
    // Any valid JSON passes, `{"a":1}` too; only text that is no JSON gets the message below.
    return JSON.parse(text);
  } catch {
    throw new Error('Paste a JSON array of numbers, for example [0.12, -0.3, …].');
  }
}
