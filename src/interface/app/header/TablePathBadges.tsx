/*
 * Draws the path of a table as one button, followed by icons for the features that apply. badgesOf
 * turns the flags into a list of name, tooltip and icon, so that one piece of markup draws them
 * all. What is hidden depends on the width of the container that StatusBlock sets up, not on the
 * window: below 400px the profile goes, below 260px the icons.
 */
import ArrowDownUp from 'lucide-react/icons/arrow-down-up';
import CreditCard from 'lucide-react/icons/credit-card';
import Globe from 'lucide-react/icons/globe';
import KeyRound from 'lucide-react/icons/key-round';
import Moon from 'lucide-react/icons/moon';
import { copyText } from '../../state/copyText';
import { notifySuccess } from '../../state/Notifications';
import { Button, type Icon, renderIcon, ShortenedName, Tooltip, TooltipTrigger } from '../../ui';
import type { TableFeatures } from './tableFeatures';

/**
 * Shared by the path and the icons, so that their tooltips open alike.
 */
const TOOLTIP_DELAY = 500;

export interface TablePathBadgesProps extends TableFeatures {
  /** Profile, region and table; fewer parts when no table is selected. */
  tablePath: readonly string[];
}

/** The path of a table, which copies the table's name, and an icon for each of its features. */
export function TablePathBadges({ tablePath, ...features }: TablePathBadgesProps) {
  // The order of the parts is fixed. For dev, eu-west-1 and Orders the tooltip is
  // dev-eu-west-1-Orders and the label dev / eu-west-1 / Orders, but a click copies Orders alone.
  const [profileName = '', region, tableName] = tablePath;
  // Catches a missing name as well as an empty one, so that the click below has a name to copy.
  if (!tableName) return <span className="text-faint">No table selected</span>;

  const badges = badgesOf(features);
  return (
    <>
      <Tooltip title={tablePath.join('-')} description="Copy table name" placement="bottom" delay={TOOLTIP_DELAY}>
        <Button
          variant="link"
          aria-label={tablePath.join(' / ')}
          className="min-w-0 shrink text-soft"
          onClick={() => copyText(tableName, () => notifySuccess('Table name copied to clipboard!'))}
        >
          {/* In a narrow window the profile goes: it also stands in the selector. The region always stays. */}
          <span className="flex min-w-0 gap-1">
            <span className="flex min-w-0 gap-1 @max-[400px]:hidden">
              <ShortenedName name={profileName} />/
            </span>
            <span className="shrink-0">{region} /</span>
            <ShortenedName name={tableName} className="font-semibold text-normal" />
          </span>
        </Button>
      </Tooltip>
      {/* Behind the path, which would move when they come. */}
      <div className="flex shrink-0 items-center gap-1.5 @max-[260px]:hidden">
        {badges.map(({ name, tooltip, icon }) => (
          <Tooltip key={name} title={tooltip} placement="bottom" delay={TOOLTIP_DELAY}>
            <TooltipTrigger aria-label={name}>{renderIcon(icon, 'size-3.5')}</TooltipTrigger>
          </Tooltip>
        ))}
      </div>
    </>
  );
}

/**
 * The name is both the React key and the accessible label, so it must differ from badge to badge.
 */
interface FeatureBadge {
  name: string;
  tooltip: string;
  icon: Icon;
}

/**
 * The candidates stand in the order in which they are drawn. Their texts are built before the
 * filter runs, even for badges that are dropped, so they must also work with an empty list of
 * regions.
 */
function badgesOf(features: TableFeatures): FeatureBadge[] {
  // It takes two regions for the global badge; an empty list or a single region gives none.
  const regions = features.replicationRegions;
  const candidates: [isShown: boolean, badge: FeatureBadge][] = [
    [
      features.isStreamEnabled,
      { name: 'DynamoDB Stream enabled', tooltip: 'This table has a DynamoDB Stream Enabled', icon: ArrowDownUp },
    ],
    [
      regions.length > 1,
      { name: 'Global table', tooltip: `DynamoDB Global Table with replicas in: ${regions.join(', ')}`, icon: Globe },
    ],
    [
      features.isEncryptionEnabled,
      { name: 'Encryption at rest enabled', tooltip: 'Encryption at rest is enabled', icon: KeyRound },
    ],
    [
      features.isPayPerRequestMode,
      {
        name: 'On-demand pricing',
        tooltip: 'This table is in On-demand & Pay-per-request pricing model',
        icon: CreditCard,
      },
    ],
    [
      features.isInfrequentlyAccessed,
      {
        name: 'Infrequent Access table class',
        tooltip: 'This table is in Infrequent Access (IA) mode.',
        icon: Moon,
      },
    ],
  ];
  // Keeps the pairs whose condition holds, then drops the condition. A table with only a stream
  // and on-demand pricing goes from 5 candidates to 2 badges, the stream first.
  return candidates.filter(([isShown]) => isShown).map(([, badge]) => badge);
}
