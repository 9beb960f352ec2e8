/*
 * Lists what keeps the edit from being applied, cut to a readable length.
 */
import { formatCount } from '../../../shared/text/countOf';
import { Callout } from '../../ui';

/** Thousands of rows may have the same problem. */
const MAX_PROBLEMS = 8;

export function ProblemList({ problems }: { problems: readonly string[] }) {
  if (problems.length === 0) return null;
  // With 11 problems, 8 are listed and the last line counts the other 3.
  return (
    <Callout tone="danger" role="alert">
      <ul>
        {problems.slice(0, MAX_PROBLEMS).map(problem => (
          <li key={problem}>{problem}</li>
        ))}
        {problems.length > MAX_PROBLEMS && <li>{`...and ${formatCount(problems.length - MAX_PROBLEMS)} more.`}</li>}
      </ul>
    </Callout>
  );
}
