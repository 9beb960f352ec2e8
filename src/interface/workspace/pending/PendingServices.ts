import type { KeySchemaElement } from '../../../shared/protocol/tables';
import type { ChannelClient } from '../../platform';
import type { ItemOperationsAction, ItemOperationsState } from '../../state/operations';
import type { TabsAction, TabsState } from '../../state/tabs';
import type { Store } from '../../utils/createStore';
import type { ItemHistoryStore } from '../history/ItemHistoryContext';
import type { KeyMove } from './keyMoves';
import type { Origin } from './planning/WritePlan';
import type { RunningSaves } from './results/RunningSaves';
import type { GoneRows } from './stored/GoneRows';
import type { LeftOutItems } from './stored/LeftOutItems';

/** Everything that changes of items touch. */
export interface PendingServices {
  channel: ChannelClient;
  tabs: Store<TabsState, TabsAction>;
  queue: Store<ItemOperationsState, ItemOperationsAction>;
  history: ItemHistoryStore;
}

/** The same with what must be remembered until a write is answered. */
export interface PendingContext extends PendingServices {
  /** By the id of the queued write. */
  origins: Map<string, Origin>;
  /** The ids of queued writes that the table may have taken already, since their answers got lost. */
  unanswered: Set<string>;
  /** The ids of history entries whose undos the table may have taken already. */
  unansweredUndos: Map<string, { isForced: boolean }>;
  /** Of every table that was edited, by its path: the answer may come when the table is out of view. */
  keySchemas: Map<string, readonly KeySchemaElement[]>;
  /** The oldest first. An editor may still be open that knows an item by its former key. */
  keyMoves: KeyMove[];
  /** When tables were deleted here, by their paths. An editor may still be open on an item of one. */
  deletedTables: Map<string, number>;
  saves: RunningSaves;
  leftOut: LeftOutItems;
  gone: GoneRows;
}
