import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { forgetWithPerson } from '../core/store/personal';
import { GUTTER } from '../theme';
import { LateSection } from '../ui/LateSection';
import { partHere } from '../ui/lateCode';
import { Shield } from '../ui/overlay/Shield';
import { useFeedShared, useStrips } from './feedContext';
import { STRIP_GAP } from './feedSpace';
import type { FeedStrip } from './strips';

/** Strips that stood in the list: on coming back to one it is there at once, as high as it was. */
const stood = new Set<string>();
forgetWithPerson(() => stood.clear());

/**
 * A strip between the cards. It takes its place once it has something to show, and only while that place lies below
 * the view: nothing that is being read moves.
 */
export function StripRow({ strip, index, rowKey }: { strip: FeedStrip; index: number; rowKey: string }) {
  const { space } = useFeedShared();
  const { isAhead, turn, given } = useStrips();
  // Who scrolls fast is there when the row is first drawn: what is known by then stands in it at once.
  const [isSure] = useState(
    () =>
      !!strip.isSure ||
      (!!partHere(strip.load) && (strip.tells ? strip.tells(given.people) : stood.has(rowKey))),
  );
  const [isOpen, setOpen] = useState(isSure);
  const [isEmpty, setEmpty] = useState(!isSure);
  const isThere = useRef(false);

  const tryToOpen = useEffectEvent(() => {
    if (isThere.current && !isOpen && isAhead(rowKey)) setOpen(true);
  });
  useEffect(() => {
    void turn;
    tryToOpen();
  }, [turn]);

  const isShown = isOpen && !isEmpty;
  useEffect(() => {
    if (isShown) stood.add(rowKey);
    else stood.delete(rowKey);
  }, [isShown, rowKey]);
  return (
    <Shield
      on={!isShown}
      style={[{ width: space.width, marginLeft: space.left }, isShown ? styles.shown : styles.waiting]}
    >
      <View
        style={isShown ? { minHeight: strip.height } : styles.measured}
        onLayout={({ nativeEvent }) => {
          isThere.current = !!strip.isSure || nativeEvent.layout.height > 0;
          setEmpty(!isThere.current);
          if (isThere.current && !isOpen && isAhead(rowKey)) setOpen(true);
        }}
      >
        <Strip strip={strip} index={index} />
      </View>
    </Shield>
  );
}

/** What a strip draws; its code comes when it is first drawn. */
export function Strip({ strip, index = 0 }: { strip: Pick<FeedStrip, 'load' | 'label'>; index?: number }) {
  const { given } = useStrips();
  return <LateSection load={strip.load} label={strip.label} given={{ ...given, index }} />;
}

const styles = StyleSheet.create({
  // The card above keeps its own distance.
  shown: { paddingTop: STRIP_GAP - GUTTER, paddingBottom: STRIP_GAP },
  waiting: { height: 0, overflow: 'hidden' },
  measured: { position: 'absolute', top: 0, left: 0, right: 0 },
});
