import { useEffect, useState } from 'react';
import { onReconnect } from '../device/network/connection';
import { NetworkMonitor } from '../device/network/networkMonitor';

/** Returns whether data may cost the user money, so that videos aren't preloaded. Undefined until known. */
export function useIsMetered() {
  const [isMetered, setMetered] = useState<boolean>();
  useEffect(() => {
    const update = () => void NetworkMonitor.isMetered().then(setMetered);
    update();
    return onReconnect(update);
  }, []);
  return isMetered;
}
