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

/** Keys of strips that were visible. When such a row is mounted again, it has its full height at once. */
const openStripKeys = new Set<string>();
onSignOut(() => openStripKeys.clear());

/**
 * Shows a strip between the cards. It appears once it has content, and only below the viewport, so that
 * visible content doesn't move.
 */
export function FeedStripRow({ strip, index, rowKey }: { strip: FeedStrip; index: number; rowKey: string }) {
  const { space } = useFeedContext();
  const { isAhead, retryKey, stripProps } = useStripsContext();
  // If the content is already known on mount, as after fast scrolling, show the strip at once.
  const [isInitiallyOpen] = useState(
    () =>
      !!strip.alwaysHasContent ||
      (!!getLoadedComponent(strip.load) &&
        (strip.hasContent ? strip.hasContent(stripProps.people) : openStripKeys.has(rowKey))),
  );
  const [isOpen, setOpen] = useState(isInitiallyOpen);
  const [isEmpty, setEmpty] = useState(!isInitiallyOpen);
  const hasContent = useRef(false);

  const openIfAhead = useEffectEvent(() => {
    if (hasContent.current && !isOpen && isAhead(rowKey)) setOpen(true);
  });
  useEffect(() => {
    void retryKey;
    openIfAhead();
  }, [retryKey]);

  const isVisible = isOpen && !isEmpty;
  useEffect(() => {
    if (isVisible) openStripKeys.add(rowKey);
    else openStripKeys.delete(rowKey);
  }, [isVisible, rowKey]);
  return (
    <InertView
      isInert={!isVisible}
      style={[{ width: space.width, marginLeft: space.left }, isVisible ? styles.shown : styles.waiting]}
    >
      <View
        style={isVisible ? { minHeight: strip.height } : styles.measured}
        onLayout={({ nativeEvent }) => {
          hasContent.current = !!strip.alwaysHasContent || nativeEvent.layout.height > 0;
          setEmpty(!hasContent.current);
          if (hasContent.current && !isOpen && isAhead(rowKey)) setOpen(true);
        }}
      >
        <LazyStrip strip={strip} index={index} />
      </View>
    </InertView>
  );
}

/** Renders a strip. Its code loads on the first render. */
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
  // The card above has its own bottom margin.
  shown: { paddingTop: STRIP_GAP - GUTTER, paddingBottom: STRIP_GAP },
  waiting: { height: 0, overflow: 'hidden' },
  measured: { position: 'absolute', top: 0, left: 0, right: 0 },
});
