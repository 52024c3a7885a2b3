import { useEffect, useState } from 'react';
import { onReconnect } from '../device/network/connection';
import { NetworkMonitor } from '../device/network/networkMonitor';

/** Whether data costs the viewer money: then nothing is fetched that may never be watched. Undefined until it is known. */
export function useIsMetered() {
  const [isMetered, setMetered] = useState<boolean>();
  useEffect(() => {
    const update = () => void NetworkMonitor.isMetered().then(setMetered);
    update();
    return onReconnect(update);
  }, []);
  return isMetered;
}
