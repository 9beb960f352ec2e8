import type { StatementKind } from '../../../../shared/protocol/tables';
import { Badge, type PaletteColor } from '../../../ui';

const LOOKS: Record<StatementKind, { label: string; color: PaletteColor }> = {
  select: { label: 'SELECT', color: 'brand' },
  insert: { label: 'INSERT', color: 'success' },
  update: { label: 'UPDATE', color: 'warning' },
  delete: { label: 'DELETE', color: 'error' },
  unknown: { label: '?', color: 'gray' },
};

/** What a statement does. All badges are equally wide, so that the texts beside them line up. */
export function StatementKindBadge({ kind }: { kind: StatementKind }) {
  const { label, color } = LOOKS[kind];
  return (
    <Badge color={color} pill={false} size="sm" className="min-w-14 justify-center">
      {label}
    </Badge>
  );
}
