import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../theme';
import { Shield } from '../ui/overlay/Shield';
import { useStrips } from './feedContext';
import { Strip } from './StripRow';
import { isFor } from './strips';
import { LineContext } from './topLine/lineContext';
import { TOP_LINES } from './topLines';

const LINE = 44;
/** What the line takes from the picture below it. */
export const TOP_LINE_ROOM = LINE + ROW_GAP;

interface TopLineProps {
  /** Which one stands there; null while none has something to say. */
  leading: string | null;
  onLead: (key: string | null) => void;
}

/** The one line above the first card: the most urgent that has something to say stands there, the others wait unseen. */
export function TopLine({ leading, onLead }: TopLineProps) {
  const { given, feed, isAtTop } = useStrips();
  const [speaking, setSpeaking] = useState<readonly string[]>([]);
  const strips = TOP_LINES.filter(
    ({ only, mode }) => isFor(only, given.section.userId) && (!mode || mode === feed.filter.mode),
  );
  const first = strips.find(({ key }) => speaking.includes(key))?.key ?? null;
  const lead = useEffectEvent(onLead);
  useEffect(() => {
    // Who has scrolled finds it on returning.
    if (isAtTop) lead(first);
  }, [first, isAtTop]);
  return strips.map((strip) => {
    const { key } = strip;
    const isShown = key === leading;
    return (
      <Shield key={key} on={!isShown} style={isShown ? styles.shown : styles.waiting}>
        <View
          style={!isShown && styles.measured}
          onLayout={({ nativeEvent: { layout } }) =>
            setSpeaking((before) => {
              const others = before.filter((one) => one !== key);
              if (!layout.height) return others.length < before.length ? others : before;
              return before.includes(key) ? before : [...others, key];
            })
          }
        >
          <LineContext value={isShown ? 'ours' : first ? 'taken' : 'free'}>
            <Strip strip={strip} />
          </LineContext>
        </View>
      </Shield>
    );
  });
}

const styles = StyleSheet.create({
  shown: { minHeight: LINE, marginBottom: ROW_GAP },
  waiting: { height: 0, overflow: 'hidden' },
  measured: { position: 'absolute', top: 0, left: 0, right: 0 },
});
