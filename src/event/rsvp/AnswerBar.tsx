import { useEffect } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { openDoor, prepareDoor } from '../../shell/doors';
import { GUTTER, LIST_TEXT_GROWTH, RADIUS, SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PRICE_AT_FOOT_FROM } from '../pageLayout';
import type { OfPage } from '../useEventPage';
import { Cost } from './Cost';
import { NextStep, openAnswer, RsvpStep } from './NextStep';

/** Always in reach on a phone: what it costs, and what to press. */
export function AnswerBar({ page }: OfPage) {
  const roles = useRoles();
  const insets = useSafeAreaInsets();
  const { width, fontScale } = useWindowDimensions();
  // There may be no signal left when it is asked for.
  useEffect(() => prepareDoor('rsvp'), []);
  const { event, userId, standing, isSoldOut, hasSecondStep } = page;
  const hasOthers = !!userId && page.canAnswer && isSoldOut && standing.answer !== 'going';
  // Beside all the others, large words would be cut to "Joi…".
  const isBelow = hasOthers && fontScale > LIST_TEXT_GROWTH;
  const hasPrice = width >= PRICE_AT_FOOT_FROM;
  return (
    <View
      style={[
        styles.bar,
        (hasSecondStep || isBelow) && styles.wrapping,
        {
          backgroundColor: roles.background,
          borderTopColor: roles.edgeTop,
          paddingBottom: Math.max(insets.bottom, 10),
        },
      ]}
    >
      {/* At the door both are asked for. */}
      {hasSecondStep ? (
        <RsvpStep page={page} kind="secondary" style={styles.half} />
      ) : (
        hasPrice && <Cost page={page} />
      )}
      {!!userId && !page.isClosed && (
        <IconButton
          icon="message-circle"
          label="Event Chat"
          size={50}
          onPress={() => openDoor('eventChat', { event })}
          style={styles.icon}
        />
      )}
      {hasOthers && (
        <IconButton
          icon="more-horizontal"
          label="Other answers"
          size={50}
          onPress={() => openAnswer(page)}
          style={styles.icon}
        />
      )}
      <NextStep
        page={page}
        style={hasSecondStep ? styles.half : [styles.step, (isBelow || !hasPrice) && styles.wide]}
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
