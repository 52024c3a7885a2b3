import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../theme';
import { InertView } from '../ui/overlay/InertView';
import { LazyStrip } from './FeedStripRow';
import { useStripsContext } from './feedContext';
import { isForAudience } from './feedStrips';
import { TopLineContext } from './topLine/TopLineContext';
import { TOP_LINE_MESSAGES } from './topLineMessages';

const TOP_LINE_HEIGHT = 44;
/** Height by which the top line reduces the picture below. */
export const TOP_LINE_SPACE = TOP_LINE_HEIGHT + ROW_GAP;

interface TopLineProps {
  /** Key of the visible message; null if there is none. */
  visibleKey: string | null;
  onVisibleKeyChange: (key: string | null) => void;
}

/** Shows the most urgent available message above the first card. The others stay mounted but hidden. */
export function TopLine({ visibleKey, onVisibleKeyChange }: TopLineProps) {
  const { stripProps, feed, isAtTop } = useStripsContext();
  const [availableKeys, setAvailableKeys] = useState<readonly string[]>([]);
  const strips = TOP_LINE_MESSAGES.filter(
    ({ only, mode }) =>
      isForAudience(only, stripProps.section.userId) && (!mode || mode === feed.filter.mode),
  );
  const first = strips.find(({ key }) => availableKeys.includes(key))?.key ?? null;
  const setVisibleKey = useEffectEvent(onVisibleKeyChange);
  useEffect(() => {
    // If the user has scrolled, change the message when they return to the top.
    if (isAtTop) setVisibleKey(first);
  }, [first, isAtTop]);
  return strips.map((strip) => {
    const { key } = strip;
    const isShown = key === visibleKey;
    return (
      <InertView key={key} isInert={!isShown} style={isShown ? styles.shown : styles.waiting}>
        <View
          style={!isShown && styles.measured}
          onLayout={({ nativeEvent: { layout } }) =>
            setAvailableKeys((before) => {
              const otherKeys = before.filter((item) => item !== key);
              if (!layout.height) return otherKeys.length < before.length ? otherKeys : before;
              return before.includes(key) ? before : [...otherKeys, key];
            })
          }
        >
          <TopLineContext value={isShown ? 'ours' : first ? 'taken' : 'free'}>
            <LazyStrip strip={strip} />
          </TopLineContext>
        </View>
      </InertView>
    );
  });
}

const styles = StyleSheet.create({
  shown: { minHeight: TOP_LINE_HEIGHT, marginBottom: ROW_GAP },
  waiting: { height: 0, overflow: 'hidden' },
  measured: { position: 'absolute', top: 0, left: 0, right: 0 },
});
