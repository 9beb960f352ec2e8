import { useLayoutEffect } from 'react';
import { useDesignerChoices } from './DesignerChoices';
import { DesignerScreen } from './DesignerScreen';
import { DesignerHome } from './home/DesignerHome';
import { showLastModel, useShownModel } from './model';
import type { DesignerOutputs } from './toolbar/exports';

export interface SingleTableDesignerProps extends DesignerOutputs {
  /** Each tab has a designer of its own; those that show the same model share it. */
  tabKey: string;
}

export function SingleTableDesigner({ tabKey, ...outputs }: SingleTableDesignerProps) {
  const store = useShownModel(tabKey);
  const [choices, choose] = useDesignerChoices(tabKey);
  // Whoever was working on a model returns straight to it. Later, the home screen is there because they went home.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each designer
  useLayoutEffect(() => {
    if (!store) showLastModel(tabKey);
  }, [tabKey]);
  return store ? (
    <DesignerScreen tabKey={tabKey} store={store} outputs={outputs} choices={choices} onChoose={choose} />
  ) : (
    <DesignerHome tabKey={tabKey} />
  );
}
