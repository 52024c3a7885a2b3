import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useLastPosition } from '../../device/place/lastPosition';
import { venueNameOf } from '../../eventkit/eventText';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { animationStyle } from '../../ui/motion/animationStyle';
import { FadeInView } from '../../ui/motion/FadeInView';
import { alternatingLoop, lowFrameRateEasing } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { StripProps } from '../feedStrips';
import { FeedRail } from '../strips/FeedRail';
import { TopLineRow } from './TopLineRow';
import { TopLineTile } from './TopLineTile';
import { isEventTonight, isTonightWindow, tonightText } from './tonight';
import { useDismissedToday } from './useDismissedToday';

const GLOW_ANIMATION = animationStyle({
  frames: { from: { opacity: 0.1 }, to: { opacity: 1 } },
  animationDuration: 1000,
  ...alternatingLoop,
  animationTimingFunction: lowFrameRateEasing(1000),
});

/**
 * Shows how many events of the list's first page are today, so that the number stays the same while further
 * pages load. Visible in the afternoon and evening.
 */
export default function TonightAlert({ section }: StripProps) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const now = useMinute();
  const position = useLastPosition();
  const { isClosed, close } = useDismissedToday('yolv_tonight_alert_dismissed', now);
  const [isOpen, setOpen] = useState(false);
  const firstEvents = section.events.filter(({ id }) => !section.laterIds.has(id));
  const events = isTonightWindow(now) ? firstEvents.filter((event) => isEventTonight(event, now)) : [];
  if (isClosed || !events.length) return null;
  // If the whole page is today, further pages may have more of today.
  const hasMore = events.length === firstEvents.length && (section.hasMore || section.laterIds.size > 0);
  return (
    <FadeInView style={styles.alert}>
      <TopLineRow
        color={colors.primary}
        title="🌙 HAPPENING TONIGHT"
        text={tonightText(events, position, hasMore)}
        press={{ isOpen, onPress: () => setOpen(!isOpen) }}
        close={{ label: "Close tonight's events", onPress: close }}
      >
        <MotionView
          style={[
            styles.glow,
            { borderColor: colors.primary },
            reducedMotion ? styles.still : GLOW_ANIMATION,
          ]}
        />
      </TopLineRow>
      {isOpen && (
        <FeedRail label="Happening tonight">
          {events.map((event) => (
            <TopLineTile
              key={event.id}
              event={event}
              caption={{ icon: 'map-pin', text: venueNameOf(event) }}
              onPress={() => section.onShowInList(event.id, 0.1)}
            />
          ))}
        </FeedRail>
      )}
    </FadeInView>
  );
}

const styles = StyleSheet.create({
  alert: { gap: ROW_GAP },
  glow: {
    position: 'absolute',
    inset: -1,
    borderWidth: 1.5,
    borderRadius: RADIUS.input,
    pointerEvents: 'none',
  },
  still: { opacity: 0.5 },
});
