/*
 * Keeps the tally of a conversion in a summary object that the caller shares, and sends progress
 * drawn from it. For each object the calls run from begin, through the rows, to end; adding a row
 * or a failure in between relies on the current object that begin has set. Shapes are gathered
 * twice, for the object and for the whole run, and end combines both into formats.
 */
import type {
  S3ConversionObject,
  S3ConversionProgress,
  S3ConversionSummary,
  S3ItemFormat,
} from '../../../../shared/protocol/transfer';
import { combineItemShapes } from './itemShapes';

const MAX_PROBLEMS = 50;
const ITEMS_PER_REPORT = 1000;

/** Counts what becomes of the rows, and tells the page from time to time. */
export class ConversionReport {
  readonly #shapes = new Set<S3ItemFormat>();
  #objectShapes = new Set<S3ItemFormat>();
  #current: S3ConversionObject | undefined;
  #convertedOfObject = 0;
  #objectsDone = 0;
  #rowsSinceReport = 0;

  constructor(
    readonly summary: S3ConversionSummary,
    private readonly send: (progress: S3ConversionProgress) => void,
  ) {}

  begin(object: S3ConversionObject): void {
    this.#current = object;
    this.#objectShapes = new Set();
    this.#convertedOfObject = 0;
    this.report();
  }

  addRow(): void {
    this.summary.itemsInspected += 1;
    this.#current!.items += 1;
  }

  addShape(shape: S3ItemFormat): void {
    this.#shapes.add(shape);
    this.#objectShapes.add(shape);
  }

  addConverted(): void {
    this.summary.itemsConverted += 1;
    this.#convertedOfObject += 1;
    this.#countTowardsReport();
  }

  addFailed(row: number, message: string): void {
    this.#current!.failed += 1;
    this.#addProblem(row, message);
    this.#countTowardsReport();
  }

  /** The object cannot be read to its end, or not be written, so none of its items counts as written. */
  failObject(row: number, message: string): void {
    this.#current!.skippedReason = message;
    delete this.#current!.convertedKey;
    // A check has written nothing, so its count stays. In a conversion, an object that breaks
    // after 40 converted rows takes those 40 back, while the break itself adds one failure.
    if (!this.summary.dryRun) this.summary.itemsConverted -= this.#convertedOfObject;
    this.#addProblem(row, message);
  }

  end(): void {
    this.#current!.format = combineItemShapes(this.#objectShapes);
    this.summary.detectedFormat = combineItemShapes(this.#shapes);
    this.#objectsDone += 1;
    this.#current = undefined;
  }

  report(phase: S3ConversionProgress['phase'] = this.summary.dryRun ? 'sampling' : 'converting'): void {
    const { requestId, objects, itemsConverted, itemsFailed } = this.summary;
    // Any report starts the count anew, which is why the comparison with ITEMS_PER_REPORT can be
    // an exact one.
    this.#rowsSinceReport = 0;
    this.send({
      requestId,
      phase,
      ...(this.#current && { objectKey: this.#current.key }),
      objectsDone: this.#objectsDone,
      objectsTotal: objects.filter(({ skippedReason }) => !skippedReason).length,
      itemsConverted,
      itemsFailed,
    });
  }

  #addProblem(row: number, message: string): void {
    const { problems } = this.summary;
    this.summary.itemsFailed += 1;
    // Failure 51 still raises itemsFailed, but its text is dropped, so the summary stays small.
    if (problems.length < MAX_PROBLEMS) problems.push({ key: this.#current!.key, row, message });
  }

  #countTowardsReport(): void {
    this.#rowsSinceReport += 1;
    if (this.#rowsSinceReport === ITEMS_PER_REPORT) this.report();
  }
}
