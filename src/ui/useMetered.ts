import { useEffect, useState } from 'react';
import { whenBack } from '../device/network/connection';
import { NetworkMonitor } from '../device/network/networkMonitor';

/** Whether data costs the viewer money: then nothing is fetched that may never be watched. Undefined until it is known. */
export function useMetered() {
  const [isMetered, setMetered] = useState<boolean>();
  useEffect(() => {
    const look = () => void NetworkMonitor.isMetered().then(setMetered);
    look();
    return whenBack(look);
  }, []);
  return isMetered;
}
