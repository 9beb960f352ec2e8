/*
 * Lists the matches of one search in a table, from which an item can be inspected, used for a
 * similar search or compared with another. Ticked and inspected matches are remembered by their
 * position in the results. Two ticks enable the comparison, which shows the items in the order of
 * ticking. The similar search itself is left to the parent, which is handed the item.
 */
import { Fragment, useState } from 'react';
import type { VectorSearchResult } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { Badge, Button, Checkbox, CodeBlock, EmptyState } from '../../ui';
import { ItemDiffView, PathTable } from '../../workspace';
import { distanceDescription, vectorOfItem } from './vectorIndexes';

/**
 * Counts characters of the JSON text, so the cut may fall in the middle of a value. The result is
 * for reading only; Inspect item shows the whole.
 */
const MAX_TEXT_LENGTH = 380;

export interface SearchMatchesProps {
  result: VectorSearchResult;
  isBusy: boolean;
  onFindSimilar: (item: Item) => void;
}

/** The items that a search has found, two of which can be compared. */
export function SearchMatches({ result, isBusy, onFindSimilar }: SearchMatchesProps) {
  // The state below holds positions in these results, not items, so it has a meaning only as long
  // as the same results are shown.
  const { results, index } = result;
  /** In the order in which they were ticked. */
  const [chosen, setChosen] = useState<readonly number[]>([]);
  // Kept apart from the ticks, so that two ticked matches are compared only on request.
  const [isCompared, setCompared] = useState(false);
  // One position at most, so inspecting another match closes the one before.
  const [inspected, setInspected] = useState<number>();
  // Position 0 is a real match, which is why the comparison below tests for undefined and not for
  // truth.
  const [first, second] = chosen;

  function choose(position: number, isOn: boolean): void {
    // A new tick goes to the end, which settles the sides: ticking the third match and then the
    // first gives [2, 0], so Match 3 is the before side and Match 1 the after side. There are
    // never more than two, because the other checkboxes are disabled once two are ticked.
    setChosen(isOn ? [...chosen, position] : chosen.filter(other => other !== position));
    // Any change of the ticks closes the comparison, so a new pair has to be asked for again.
    setCompared(false);
  }

  // Scores are cut to six significant digits and turned back into numbers to lose trailing zeros:
  // 0.123456789 shows as 0.123457, and 0.5 stays 0.5. A comparison is marked partial unless the
  // index projects all attributes, since a projected item may lack some that the table holds;
  // without an index it is marked partial too.
  return (
    <section aria-label="Matches" className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        {factsOf(result).map(fact => (
          <Badge key={fact}>{fact}</Badge>
        ))}
        <Button
          size="xs"
          className="ml-auto"
          isDisabled={chosen.length !== 2 || isBusy}
          onClick={() => setCompared(!isCompared)}
        >
          {isCompared ? 'Hide comparison' : 'Compare selected'}
        </Button>
      </div>
      {isCompared && first !== undefined && second !== undefined && (
        <div className="flex max-h-96 flex-col">
          <ItemDiffView
            before={results[first]?.item}
            after={results[second]?.item}
            beforeLabel={`Match ${first + 1}`}
            afterLabel={`Match ${second + 1}`}
            isPartial={index?.Projection?.ProjectionType !== 'ALL'}
          />
        </div>
      )}
      {results.length === 0 ? (
        <EmptyState title="No matches" description="Try another query or adjust the index's exact-match filters." />
      ) : (
        <PathTable
          aria-label="Semantic search results"
          columns={[
            { title: 'Select', className: 'w-16' },
            { title: index ? distanceDescription(index) : 'Score', className: 'w-44' },
            { title: 'Projected item' },
            { title: 'Actions', className: 'w-52' },
          ]}
        >
          {results.map(({ item, score }, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a match is its position, and the list never changes
            <Fragment key={position}>
              <tr>
                <td className="px-3 py-1.5 align-top">
                  <Checkbox
                    aria-label={`Select match ${position + 1}`}
                    isSelected={chosen.includes(position)}
                    isDisabled={chosen.length === 2 && !chosen.includes(position)}
                    onChange={isOn => choose(position, isOn)}
                  />
                </td>
                <td className="px-3 py-1.5 align-top tabular-nums">
                  <span className="mr-1 text-faint">#{position + 1}</span>{' '}
                  {Number.isFinite(score) ? Number(score.toPrecision(6)) : 'Unavailable'}
                </td>
                <td className="px-3 py-1.5 align-top font-code text-bar wrap-anywhere">
                  {shortText(item, index?.VectorAttribute?.AttributeName)}
                </td>
                <td className="px-3 py-1.5 align-top">
                  <span className="flex flex-wrap gap-1">
                    <Button
                      size="xs"
                      aria-expanded={inspected === position}
                      onClick={() => setInspected(inspected === position ? undefined : position)}
                    >
                      Inspect item
                    </Button>
                    <Button
                      size="xs"
                      isDisabled={isBusy || !index || !vectorOfItem(item, index)}
                      onClick={() => onFindSimilar(item)}
                    >
                      Find similar
                    </Button>
                  </span>
                </td>
              </tr>
              {inspected === position && (
                <tr>
                  <td colSpan={4}>
                    <CodeBlock className="max-h-80 overflow-y-auto bg-panel">{JSON.stringify(item, null, 2)}</CodeBlock>
                  </td>
                </tr>
              )}
            </Fragment>
          ))}
        </PathTable>
      )}
    </section>
  );
}

/**
 * The byte and token counts appear only when the result carries them, and a count of 0 is still
 * shown. The texts serve as React keys, and their differing units keep them apart.
 */
function factsOf({ results, elapsedMs, searchBytes, inputTokens }: VectorSearchResult): string[] {
  return [
    `${results.length} matches`,
    `${elapsedMs} ms`,
    ...(searchBytes === undefined ? [] : [`${searchBytes.toLocaleString()} vector search bytes`]),
    ...(inputTokens === undefined ? [] : [`${inputTokens} embedding tokens`]),
  ];
}

/** The vector would leave no room for anything else. */
function shortText(item: Item, vectorName: string | undefined): string {
  // Without a vector name nothing is left out. Only the copy for the table loses the vector; the
  // item itself is not changed.
  const members = Object.entries(item).filter(([name]) => name !== vectorName);
  return JSON.stringify(Object.fromEntries(members)).slice(0, MAX_TEXT_LENGTH);
}
