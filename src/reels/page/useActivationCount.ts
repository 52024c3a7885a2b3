import { useState } from 'react';

/** How often something has been switched on since it is shown: for what is played each time. */
export function useActivationCount(isOn: boolean) {
  const [previous, setPrevious] = useState({ isOn, times: 0 });
  if (previous.isOn !== isOn) setPrevious({ isOn, times: previous.times + Number(isOn) });
  return previous.times;
}
