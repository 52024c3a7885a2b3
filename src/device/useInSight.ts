import { useEffect, useState } from 'react';
import { isUnseen, watchInSight } from './inSight';
import { isOuting } from './outing';

/** False while another tab or app is in front, but for a question that the app itself has the phone ask. */
export function useInSight() {
  const [isInSight, setInSight] = useState(true);
  useEffect(() => {
    const hear = (isNow: boolean) => setInSight(isNow || isOuting());
    // Hidden behind the app lock, nothing heard that the app is back.
    hear(!isUnseen());
    return watchInSight(hear);
  }, []);
  return isInSight;
}
