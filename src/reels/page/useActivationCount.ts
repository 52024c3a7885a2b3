import { useState } from 'react';

/** Counts how often `isOn` became true since mounting, to replay animations. */
export function useActivationCount(isOn: boolean) {
  const [previous, setPrevious] = useState({ isOn, times: 0 });
  if (previous.isOn !== isOn) setPrevious({ isOn, times: previous.times + Number(isOn) });
  return previous.times;
}
