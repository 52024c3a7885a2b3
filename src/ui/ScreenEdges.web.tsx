import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { readInsets } from './readInsets.web';

/** Read before anything is drawn: later, asking would lay out the whole page. */
export function ScreenEdges({ children }: { children: ReactNode }) {
  const [insets, setInsets] = useState(readInsets);
  useEffect(() => {
    const turned = () => {
      const now = readInsets();
      setInsets((before) => (JSON.stringify(now) === JSON.stringify(before) ? before : now));
    };
    addEventListener('resize', turned);
    return () => removeEventListener('resize', turned);
  }, []);
  return <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext>;
}
