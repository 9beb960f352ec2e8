/*
 * Counts the contents of a workspace and puts the counts into words for the user. countWorkspace
 * works on a whole WorkspaceFile, and describeWorkspaceCounts needs only its result, so the
 * numbers can also be used without the wording.
 */
import { formatCount } from '../../../../shared/text/countOf';
import type { WorkspaceFile } from './workspaceFile';

/** What a workspace holds. */
export interface WorkspaceCounts {
  favourites: number;
  defaultQueries: number;
  history: number;
  settings: number;
  /**
   * Tells only whether the options are present; an empty record counts as present too.
   */
  streamingOptions: boolean;
  designerModels: number;
  designerQueries: number;
  /**
   * Counts the sets, not the single parameters within them.
   */
  queryParameters: number;
}

export function countWorkspace(workspace: WorkspaceFile): WorkspaceCounts {
  const { favourites, defaultQueries, history, settings, streamingOptions, designer, queryParameters } = workspace;
  // Favourites and designer queries are lists under a name, so they are flattened first: two
  // tables with 2 and 3 favourites count as 5, not 2.
  return {
    favourites: Object.values(favourites).flat().length,
    defaultQueries: Object.keys(defaultQueries).length,
    history: history.length,
    settings: Object.keys(settings).length,
    streamingOptions: streamingOptions !== undefined,
    designerModels: Object.keys(designer.models).length,
    designerQueries: Object.values(designer.queries).flat().length,
    queryParameters: Object.keys(queryParameters).length,
  };
}

/** One line for each kind of things. */
export function describeWorkspaceCounts(counts: WorkspaceCounts): string[] {
  const line = (count: number, one: string, many: string) => `${formatCount(count)} ${count === 1 ? one : many}`;
  const { designerQueries, queryParameters } = counts;
  // The first five lines appear even at zero, while the last three are left out when there is
  // nothing to tell.
  return [
    line(counts.favourites, 'favourite', 'favourites'),
    line(counts.defaultQueries, 'default query', 'default queries'),
    line(counts.history, 'history entry', 'history entries'),
    line(counts.settings, 'setting', 'settings'),
    line(counts.designerModels, 'designer model', 'designer models'),
    ...(designerQueries > 0 ? [line(designerQueries, 'designer query', 'designer queries')] : []),
    ...(counts.streamingOptions ? ['fetching options'] : []),
    ...(queryParameters > 0 ? [line(queryParameters, 'set of saved parameters', 'sets of saved parameters')] : []),
  ];
}
