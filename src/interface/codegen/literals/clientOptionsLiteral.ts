import { objectLiteral } from './documentClientLiteral';
import { quoteForTarget } from './escapeForTarget';

/** What a client in JavaScript is made with. Only a database with an address of its own has an endpoint. */
export function clientOptionsLiteral(region: string, endpoint?: string): string {
  return objectLiteral([
    ['region', quoteForTarget('js', region)],
    ...(endpoint ? [['endpoint', quoteForTarget('js', endpoint)] as const] : []),
  ]);
}
