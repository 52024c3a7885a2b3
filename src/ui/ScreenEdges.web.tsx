import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** Browsers tell their edges to style sheets alone. */
function readInsets() {
  const probe = document.createElement('div');
  probe.style.cssText = `position:fixed;visibility:hidden;padding:${SIDES.map((side) => `env(safe-area-inset-${side})`).join(' ')}`;
  document.body.append(probe);
  const style = getComputedStyle(probe);
  const [top, right, bottom, left] = SIDES.map(
    (side) => Number.parseInt(style.getPropertyValue(`padding-${side}`), 10) || 0,
  );
  probe.remove();
  return { top, right, bottom, left };
}

/** Read before anything is drawn: later, asking would lay out the whole page. */
export function ScreenEdges({ children }: { children: ReactNode }) {
  const [insets, setInsets] = useState(readInsets);
  useEffect(() => {
    const turned = () =>
      setInsets((before) => {
        const now = readInsets();
        return SIDES.some((side) => now[side] !== before[side]) ? now : before;
      });
    addEventListener('resize', turned);
    return () => removeEventListener('resize', turned);
  }, []);
  return <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext>;
}
