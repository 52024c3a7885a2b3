import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ANSWERS } from '../../eventkit/answers';
import { eventPrice, tierPrice } from '../../eventkit/tiers';
import { useGuestTap } from '../../eventkit/useGuestTap';
import { hasDoor, openDoor, openSignUp, prepareDoor } from '../../shell/doors';
import { GUTTER, RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';
import { placesLabel } from './choices';

/** Always in reach on a phone: what it costs, what is left, and the answer. */
export function AnswerBar({ page }: OfPage) {
  const roles = useRoles();
  const insets = useSafeAreaInsets();
  // There may be no signal left when it is asked for.
  useEffect(() => prepareDoor('rsvp'), []);
  const { event, userId, rights, standing, isSoldOut, spotsLeft } = page;
  const given = ANSWERS.find(({ status }) => status === standing.answer);
  const isGoing = given?.status === 'going';
  const tier = given && event.rsvp_tiers?.find(({ id }) => id === standing.tier);
  const places = placesLabel({ isSoldOut, spotsLeft });
  const openAnswer = () =>
    openDoor('rsvp', { event, showTicket: isGoing, onRsvped: () => void page.refresh() });
  const guest = useGuestTap(userId, (isAtTap) => {
    if (isAtTap && page.canAnswer) openAnswer();
  });
  const answer = () => {
    if (userId) return void openAnswer();
    guest.tap();
    openSignUp();
  };
  return (
    <View
      style={[
        styles.bar,
        {
          backgroundColor: roles.background,
          borderTopColor: roles.edgeTop,
          paddingBottom: Math.max(insets.bottom, 10),
        },
      ]}
    >
      <View style={styles.text}>
        <Text variant="number" numberOfLines={1} adjustsFontSizeToFit>
          {tier ? tierPrice(tier) : eventPrice(event)}
        </Text>
        {/* What is one's own comes before what is left. */}
        {given ? (
          <Text variant="caption" numberOfLines={1}>
            {tier?.name || given.label}
          </Text>
        ) : (
          !!places && (
            <Text variant="caption" numberOfLines={1} color={isSoldOut ? roles.ink(roles.danger) : 'muted'}>
              {places}
            </Text>
          )
        )}
      </View>
      {!!userId && hasDoor('eventChat') && (
        <IconButton
          icon="message-circle"
          label="Event Chat"
          size={50}
          onPress={() => openDoor('eventChat', { event, canModerate: rights.canModerate })}
          style={styles.chat}
        />
      )}
      <Button label={isGoing ? 'Show Ticket' : 'RSVP'} onPress={answer} style={styles.answer} />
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
  text: { flex: 1, minWidth: 0 },
  chat: { borderRadius: RADIUS.input },
  answer: { width: 176, paddingHorizontal: SPACING.sm },
});
