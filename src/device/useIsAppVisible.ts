import { useEffect, useState } from 'react';
import { isAppHidden, watchAppVisibility } from './appVisibility';
import { isSystemUiOpen } from './systemUi';

/** Returns false while another app or tab is in front. A system prompt opened by the app doesn't count. */
export function useIsAppVisible() {
  const [isVisible, setVisible] = useState(true);
  useEffect(() => {
    const onChange = (isNow: boolean) => setVisible(isNow || isSystemUiOpen());
    // Read the current state first: changes are missed while the app lock hides this component.
    onChange(!isAppHidden());
    return watchAppVisibility(onChange);
  }, []);
  return isVisible;
}
