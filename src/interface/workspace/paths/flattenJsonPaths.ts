/*
 * Lists an item depth first through a lazy generator, which is read no further than one node past
 * the limit. Paths are arrays of steps, so names with dots or brackets stay unambiguous.
 */
import { MAX_PATH_STEPS } from '../../../shared/text/documentPath';
import {
  type AttributeType,
  attributeTypeOf,
  type Item,
  type ItemPath,
  type LosslessValue,
} from '../../../shared/values';
import { membersByStep } from './membersByStep';

export interface JsonPathNode {
  path: ItemPath;
  value: LosslessValue;
  type: AttributeType;
}

/** Every value of the item with its path, a container before what it holds. */
export function flattenJsonPaths(item: Item = {}, maxNodes = 5000): { nodes: JsonPathNode[]; truncated: boolean } {
  const nodes: JsonPathNode[] = [];
  for (const node of nodesOf(Object.entries(item), [])) {
    // Only a node beyond `maxNodes` sets `truncated`; exactly that many are a complete list.
    if (nodes.length === maxNodes) return { nodes, truncated: true };
    nodes.push(node);
  }
  return { nodes, truncated: false };
}

function* nodesOf(members: Iterable<[string | number, LosslessValue]>, parent: ItemPath): Generator<JsonPathNode> {
  for (const [step, value] of members) {
    const path = [...parent, step];
    yield { path, value, type: attributeTypeOf(value) };
    // A container at the deepest level is still listed, but not entered.
    if (path.length < MAX_PATH_STEPS) yield* nodesOf(membersByStep(value) ?? [], path);
  }
}
