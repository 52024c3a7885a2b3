import { useEffect } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { openScreen, preloadScreen } from '../../shell/screens';
import { GUTTER, MAX_LIST_FONT_SCALE, RADIUS, SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PRICE_IN_BAR_MIN_WIDTH } from '../eventPageLayout';
import type { EventPageProps } from '../useEventPage';
import { EntryPrice } from './EntryPrice';
import { NextStepButton, openRsvpSheet, RsvpOrWaitlistButton } from './NextStepButton';

/** Shows the price and the next action at the bottom of the page on phones. */
export function RsvpBar({ page }: EventPageProps) {
  const colors = useColors();
  const insets = useSafeAreaInsets();
  const { width, fontScale } = useWindowDimensions();
  // Preload the RSVP sheet: there may be no signal later.
  useEffect(() => preloadScreen('rsvp'), []);
  const { event, userId, viewerStatus, isSoldOut, hasSecondStep } = page;
  const hasMoreOptions = !!userId && page.canAnswer && isSoldOut && viewerStatus.rsvp !== 'going';
  // With large text, the label would be truncated next to the other buttons.
  const isStacked = hasMoreOptions && fontScale > MAX_LIST_FONT_SCALE;
  const hasPrice = width >= PRICE_IN_BAR_MIN_WIDTH;
  return (
    <View
      style={[
        styles.bar,
        (hasSecondStep || isStacked) && styles.wrapping,
        {
          backgroundColor: colors.background,
          borderTopColor: colors.edgeTop,
          paddingBottom: Math.max(insets.bottom, 10),
        },
      ]}
    >
      {/* At the door, show both the RSVP and the next action. */}
      {hasSecondStep ? (
        <RsvpOrWaitlistButton page={page} kind="secondary" style={styles.half} />
      ) : (
        hasPrice && <EntryPrice page={page} />
      )}
      {!!userId && !page.isClosed && (
        <IconButton
          icon="message-circle"
          label="Event Chat"
          size={50}
          onPress={() => openScreen('eventChat', { event })}
          style={styles.icon}
        />
      )}
      {hasMoreOptions && (
        <IconButton
          icon="more-horizontal"
          label="Other answers"
          size={50}
          onPress={() => openRsvpSheet(page)}
          style={styles.icon}
        />
      )}
      <NextStepButton
        page={page}
        style={hasSecondStep ? styles.half : [styles.step, (isStacked || !hasPrice) && styles.wide]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderTopWidth: 1,
    paddingTop: 10,
    paddingHorizontal: GUTTER,
  },
  wrapping: { flexWrap: 'wrap' },
  icon: { borderRadius: RADIUS.input },
  half: { flex: 1, minWidth: 96, paddingHorizontal: SPACING.sm },
  step: { width: 160, flexShrink: 1, paddingHorizontal: SPACING.sm },
  wide: { flexGrow: 1 },
});
