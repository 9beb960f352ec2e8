import { useState } from 'react';
import { GuidedTour } from '../../ui';
import { pageStorage } from '../../utils/pageStorage';
import { useStoredValue } from '../../utils/storage/useStoredValue';
import { useCommand } from '../../utils/useCommand';

const QUERY_TUTORIAL_STEPS = [
  {
    element: '#simple-filters',
    text: "Use this form to filter results. Sorvanta will automatically detect key elements and perform Queries instead of Scans when it's possible. If you want to use GSI/LSI, just type the hash/partition key as the field name.",
  },
  {
    element: '#query-or-scan',
    text: "Press 'Enter' or click this button to run a Scan or Query.",
  },
  {
    element: '#terminal-button',
    text: 'If you want to manipulate results with JS code, use Terminal.',
  },
  {
    element: '#generate-code-button',
    text: "You can also generate Query or Scan DynamoDB SDK parameters ready to be pasted into your application's code.",
  },
];

/** Explains the filter bar to a new user, after the tour of the window. The button that reads is not there while items come: the tour waits for them. */
export function QueryTour({ isReading }: { isReading: boolean }) {
  const [isWanted, setWanted] = useStoredValue(pageStorage.isQueryTourWanted);
  // The bar may have been there before the user asked for the tours.
  useCommand('UI/RUN_TUTORIAL', () => setWanted(true));
  const [hasBegun, setBegun] = useState(false);
  if (!isReading && !hasBegun) setBegun(true);
  return <GuidedTour steps={QUERY_TUTORIAL_STEPS} isOpen={isWanted && hasBegun} onClose={() => setWanted(false)} />;
}
