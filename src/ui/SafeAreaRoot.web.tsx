import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { readSafeAreaInsets } from './readSafeAreaInsets.web';

/** Some browsers lay the keyboard over the page and push the page up: it ends above the keyboard instead. */
function fitAboveKeyboard() {
  const { height, scale } = visualViewport!;
  const visible = Math.round(height * scale);
  const isCovered = innerHeight - visible > 100;
  document.documentElement.style.height = isCovered ? `${visible}px` : '';
  if (isCovered) scrollTo(0, 0);
}

/** Read before anything is drawn: later, asking would lay out the whole page. */
export function SafeAreaRoot({ children }: { children: ReactNode }) {
  const [insets, setInsets] = useState(readSafeAreaInsets);
  useEffect(() => {
    const updateInsets = () => {
      const now = readSafeAreaInsets();
      setInsets((before) => (JSON.stringify(now) === JSON.stringify(before) ? before : now));
    };
    addEventListener('resize', updateInsets);
    visualViewport?.addEventListener('resize', fitAboveKeyboard);
    return () => {
      removeEventListener('resize', updateInsets);
      visualViewport?.removeEventListener('resize', fitAboveKeyboard);
    };
  }, []);
  return <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext>;
}
