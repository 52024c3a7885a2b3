import { useEffect, useState } from 'react';
import { isAppHidden, watchAppVisibility } from './appVisibility';
import { isSystemUiOpen } from './systemUi';

/** False while another tab or app is in front, but for a question that the app itself has the phone ask. */
export function useIsAppVisible() {
  const [isInSight, setInSight] = useState(true);
  useEffect(() => {
    const onChange = (isNow: boolean) => setInSight(isNow || isSystemUiOpen());
    // Hidden behind the app lock, nothing heard that the app is back.
    onChange(!isAppHidden());
    return watchAppVisibility(onChange);
  }, []);
  return isInSight;
}
