import { useEffect, useState } from 'react';
import { watchInSight } from './inSight';
import { isOuting } from './outing';

/** False while another tab or app is in front, but for a question that the app itself has the phone ask. */
export function useInSight() {
  const [isInSight, setInSight] = useState(true);
  useEffect(() => watchInSight((isNow) => setInSight(isNow || isOuting())), []);
  return isInSight;
}
