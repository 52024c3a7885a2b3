import { useState } from 'react';

/** How often something has been switched on since it is shown: for what is played each time. */
export function useTurnedOn(isOn: boolean) {
  const [seen, setSeen] = useState({ isOn, times: 0 });
  if (seen.isOn !== isOn) setSeen({ isOn, times: seen.times + Number(isOn) });
  return seen.times;
}
