import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useHere } from '../../device/place/here';
import { placeName } from '../../eventkit/eventText';
import { RADIUS, ROW_GAP, useRoles } from '../../theme';
import { animated } from '../../ui/motion/animated';
import { FadeInView } from '../../ui/motion/FadeInView';
import { swinging, unhurried } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { StripGiven } from '../strips';
import { Rail } from '../strips/Rail';
import { TopLineRow } from './TopLineRow';
import { TopLineTile } from './TopLineTile';
import { isEventTonight, isTonightWindow, tonightLine } from './tonight';
import { useClosedToday } from './useClosedToday';

const GLOW = animated({
  frames: { from: { opacity: 0.1 }, to: { opacity: 1 } },
  animationDuration: 1000,
  ...swinging,
  animationTimingFunction: unhurried(1000),
});

/** In the afternoon and evening: what of the list is on today. */
export default function TonightAlert({ section }: StripGiven) {
  const roles = useRoles();
  const still = useReducedMotion();
  const now = useMinute();
  const here = useHere();
  const { isClosed, close } = useClosedToday('yolv_tonight_alert_dismissed', now);
  const [isOpen, setOpen] = useState(false);
  const events = isTonightWindow(now) ? section.events.filter((event) => isEventTonight(event, now)) : [];
  if (isClosed || !events.length) return null;
  return (
    <FadeInView style={styles.alert}>
      <TopLineRow
        color={roles.primary}
        title="🌙 HAPPENING TONIGHT"
        text={tonightLine(events, here)}
        press={{ isOpen, onPress: () => setOpen(!isOpen) }}
        close={{ label: "Close tonight's events", onPress: close }}
      >
        <MotionView style={[styles.glow, { borderColor: roles.primary }, still ? styles.still : GLOW]} />
      </TopLineRow>
      {isOpen && (
        <Rail label="Happening tonight">
          {events.map((event) => (
            <TopLineTile
              key={event.id}
              event={event}
              line={{ icon: 'map-pin', text: placeName(event) }}
              onPress={() => section.onShowInList(event.id, 0.1)}
            />
          ))}
        </Rail>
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
