import { useEffect, useState } from 'react';
import { watchInSight } from './inSight';

/** False while another tab or app is in front. */
export function useInSight() {
  const [isInSight, setInSight] = useState(true);
  useEffect(() => watchInSight(setInSight), []);
  return isInSight;
}
