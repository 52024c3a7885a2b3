import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { readInsets } from './readInsets.web';

/** Some browsers lay the keyboard over the page and push the page up: it ends above the keyboard instead. */
function leaveRoom() {
  const { height, scale } = visualViewport!;
  const visible = Math.round(height * scale);
  const isCovered = innerHeight - visible > 100;
  document.documentElement.style.height = isCovered ? `${visible}px` : '';
  if (isCovered) scrollTo(0, 0);
}

/** Read before anything is drawn: later, asking would lay out the whole page. */
export function ScreenEdges({ children }: { children: ReactNode }) {
  const [insets, setInsets] = useState(readInsets);
  useEffect(() => {
    const turned = () => {
      const now = readInsets();
      setInsets((before) => (JSON.stringify(now) === JSON.stringify(before) ? before : now));
    };
    addEventListener('resize', turned);
    visualViewport?.addEventListener('resize', leaveRoom);
    return () => {
      removeEventListener('resize', turned);
      visualViewport?.removeEventListener('resize', leaveRoom);
    };
  }, []);
  return <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext>;
}
