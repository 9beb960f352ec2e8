import { objectLiteral } from './documentClientLiteral';
import { quoteForTarget } from './escapeForTarget';

/** What a client in JavaScript is made with. Only local databases have an endpoint. */
export function clientOptionsLiteral(region: string, endpoint?: string): string {
  return objectLiteral([
    ['region', quoteForTarget('js', region)],
    ...(endpoint ? [['endpoint', quoteForTarget('js', endpoint)] as const] : []),
  ]);
}
