/*
 * Lets the user set how an import writes its rows, and warns when the choices would cost data. The
 * choices belong to the caller: a control reports only its own field, and new choices come back as
 * props. Hints and warning are worked out on rendering from the choices, the analysis of the file
 * and the attributes that no row brings.
 */
import { type ImportAnalysis, MERGING_STRATEGIES, type MergingStrategy } from '../../../shared/protocol/transfer';
import { countOf } from '../../../shared/text/countOf';
import { Callout, Checkbox, FormField, NativeSelect, NumberInput } from '../../ui';

export interface ImportChoices {
  mergingStrategy: MergingStrategy;
  /**
   * Kept a whole number from 1 to 500 by clampConcurrency, as far as it is edited here.
   */
  concurrency: number;
  /**
   * Offered only for a CSV file while empty values are not skipped. Its value is kept while the
   * checkbox is hidden.
   */
  keepEmptyStrings: boolean;
  skipEmptyValues: boolean;
}

export interface ImportOptionsProps {
  choices: ImportChoices;
  /**
   * Gets a part, such as { concurrency: 20 }, which the caller must merge into its choices.
   */
  onChange: (changes: Partial<ImportChoices>) => void;
  analysis: Pick<ImportAnalysis, 'extension' | 'columns' | 'emptyColumns' | 'hasEmptyValues'>;
  /** Attributes that no row brings: the user has excluded them, or the file lacks them. */
  missing: readonly string[];
}

/** So many of them are named. */
const MAX_NAMES = 5;

/**
 * Typed by strategy, so that a strategy added to the protocol does not compile until it has a
 * hint.
 */
const HINTS: Readonly<Record<MergingStrategy, string>> = {
  'Skip Conflicts': 'For conflicting keys, data from the imported file will be ignored',
  'Overwrite Conflicts':
    'For conflicting keys, data from the imported file will overwrite data in the table. Attributes that the file lacks are removed from these items; merge to keep them',
  'Merge (Prefer Imported Data)':
    'For conflicting keys, data from the table will be merged with data from the imported file. For conflicting attributes, data from the imported file will overwrite data from the table',
  'Merge (Prefer Data in the Table)':
    'For conflicting keys, data from the table will be merged with data from the imported file. For conflicting attributes, data from the table will overwrite data from the imported file',
};

/** How the rows are written. */
export function ImportOptions({ choices, onChange, analysis, missing }: ImportOptionsProps) {
  const { mergingStrategy, concurrency, keepEmptyStrings, skipEmptyValues } = choices;
  const { length: emptyColumnCount } = analysis.emptyColumns;
  // Matters twice: it offers the checkbox for empty cells, and it lets empty values count as
  // lacking.
  const isCsv = analysis.extension === '.csv';
  // An empty cell is no value.
  const lacksValues = missing.length > 0 || ((skipEmptyValues || isCsv) && analysis.hasEmptyValues);
  // Stays empty when only empty cells cause the warning, as there are no attribute names to give
  // then.
  const examples = missing.length > 0 ? `, such as ${namesOf(missing)}` : '';
  // With 2 empty columns of 10 the hint says that 2 of the file's 10 columns have no value, and
  // adds that they are left out once empty values are skipped.
  const emptyColumns =
    emptyColumnCount > 0
      ? ` ${emptyColumnCount} of the file's ${analysis.columns.length} columns have no value in any row${skipEmptyValues ? ' and are left out' : ''}.`
      : '';
  // The warning needs both conditions: overwriting replaces the whole item, so an attribute that
  // its row lacks is lost. The merging strategies keep it, and skipping leaves the item alone.
  return (
    <>
      <Checkbox
        label="Only import attributes that have a value"
        hint={`Leaves out null and empty values instead of writing them.${emptyColumns}`}
        isSelected={skipEmptyValues}
        onChange={skipEmptyValues => onChange({ skipEmptyValues })}
      />
      {isCsv && !skipEmptyValues && (
        <Checkbox
          label="Keep empty CSV cells of string columns as empty strings (otherwise empty cells are omitted from the item)"
          isSelected={keepEmptyStrings}
          onChange={keepEmptyStrings => onChange({ keepEmptyStrings })}
        />
      )}
      <div className="grid grid-cols-2 items-start gap-4">
        <FormField
          className="gap-1"
          label="Import Merging Strategy"
          htmlFor="import-strategy"
          hint={HINTS[mergingStrategy]}
        >
          <NativeSelect
            id="import-strategy"
            options={MERGING_STRATEGIES}
            value={mergingStrategy}
            onChange={mergingStrategy => onChange({ mergingStrategy })}
          />
        </FormField>
        <NumberInput
          label="Import Writes Concurrency"
          hint="Concurrent write operations (1–500)"
          value={concurrency}
          minValue={1}
          onChange={typed => onChange({ concurrency: clampConcurrency(typed) })}
        />
      </div>
      {mergingStrategy === 'Overwrite Conflicts' && lacksValues && (
        // Who brings a list of prices may well want to keep what else the table has.
        <Callout tone="warning" icon>
          {`Items of the file that are in the table already will lose whatever their rows lack${examples}. Merge to keep what the table has.`}
        </Callout>
      )}
    </>
  );
}

/**
 * Quotes the first five and counts the rest: seven names give five in quotes and a count of 2
 * others. Five or fewer are all named, without a count.
 */
function namesOf(names: readonly string[]): string {
  const named = names.slice(0, MAX_NAMES).map(name => `"${name}"`);
  const others = names.length - named.length;
  return others > 0 ? `${named.join(', ')}, ${countOf(others, 'other attribute')}` : named.join(', ');
}

/** An emptied field is no number. */
function clampConcurrency(typed: number): number {
  // NaN and 0 become 1 before rounding, 2.9 becomes 2, -3 is raised to 1 and 900 is lowered to
  // 500. The fallback has to come first, since NaN would pass through min and max.
  return Math.min(500, Math.max(1, Math.floor(typed || 1)));
}
