import { useContext, useState } from 'react';
import { TabsContext } from '../../../state/tabs';
import {
  type FetchingOptions,
  getFetchingOptions,
  SET_AUTO_REFRESH,
  storeFetchingOptions,
} from '../../../utils/fetchingOptions';

export type ChangeOption = <Name extends keyof FetchingOptions>(name: Name, value: FetchingOptions[Name]) => void;

/** How tables are fetched. Every change holds at once, for all tabs. */
export function useFetchingOptions(): [options: FetchingOptions, change: ChangeOption] {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [options, setOptions] = useState(getFetchingOptions);
  return [
    options,
    (name, value) => {
      setOptions({ ...options, [name]: value });
      // Another place may have changed the others since these were read.
      storeFetchingOptions({ ...getFetchingOptions(), [name]: value });
      if (name === 'autoRefresh') dispatch({ type: SET_AUTO_REFRESH, enabled: Boolean(value) });
      dispatch({ type: 'SET_CURRENTLY_EDITED_CELL' });
    },
  ];
}
