import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { onSignOut } from '../core/store/userSession';
import { GUTTER } from '../theme';
import { LazySection } from '../ui/LazySection';
import { getLoadedComponent } from '../ui/lazyComponent';
import { InertView } from '../ui/overlay/InertView';
import { STRIP_GAP } from './feedColumnLayout';
import { useFeedContext, useStripsContext } from './feedContext';
import type { FeedStrip } from './feedStrips';

/** Strips that stood in the list: on coming back to one it is there at once, as high as it was. */
const openStripKeys = new Set<string>();
onSignOut(() => openStripKeys.clear());

/**
 * A strip between the cards. It takes its place once it has something to show, and only while that place lies below
 * the view: nothing that is being read moves.
 */
export function FeedStripRow({ strip, index, rowKey }: { strip: FeedStrip; index: number; rowKey: string }) {
  const { space } = useFeedContext();
  const { isAhead, retryKey, stripProps } = useStripsContext();
  // Who scrolls fast is there when the row is first drawn: what is known by then stands in it at once.
  const [isSure] = useState(
    () =>
      !!strip.isSure ||
      (!!getLoadedComponent(strip.load) &&
        (strip.tells ? strip.tells(stripProps.people) : openStripKeys.has(rowKey))),
  );
  const [isOpen, setOpen] = useState(isSure);
  const [isEmpty, setEmpty] = useState(!isSure);
  const isThere = useRef(false);

  const tryToOpen = useEffectEvent(() => {
    if (isThere.current && !isOpen && isAhead(rowKey)) setOpen(true);
  });
  useEffect(() => {
    void retryKey;
    tryToOpen();
  }, [retryKey]);

  const isShown = isOpen && !isEmpty;
  useEffect(() => {
    if (isShown) openStripKeys.add(rowKey);
    else openStripKeys.delete(rowKey);
  }, [isShown, rowKey]);
  return (
    <InertView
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
        <LazyStrip strip={strip} index={index} />
      </View>
    </InertView>
  );
}

/** What a strip draws; its code comes when it is first drawn. */
export function LazyStrip({
  strip,
  index = 0,
}: {
  strip: Pick<FeedStrip, 'load' | 'label'>;
  index?: number;
}) {
  const { stripProps } = useStripsContext();
  return <LazySection load={strip.load} label={strip.label} props={{ ...stripProps, index }} />;
}

const styles = StyleSheet.create({
  // The card above keeps its own distance.
  shown: { paddingTop: STRIP_GAP - GUTTER, paddingBottom: STRIP_GAP },
  waiting: { height: 0, overflow: 'hidden' },
  measured: { position: 'absolute', top: 0, left: 0, right: 0 },
});
