import { StyleSheet, View } from 'react-native';
import { capitalize, guestName, isGuestsOwnCard } from '../../data/sport/talentConfig';
import { openProfile, openScreen } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { EventGuest, PerformerHype } from '../performerHype';
import { usePerformers } from '../usePerformers';

/** Lists performers, players and judges. If there are none, only the organiser sees the section. */
export default function PerformerList({ event, userId, rights }: EventSlotProps) {
  const { state, guests, hypeOf, toggleHype, removeSelf, reload } = usePerformers(event.id, userId);
  const canManage = rights.isOrganiser;
  const hasFailed = state === 'error';
  if (!guests.length && !canManage && !hasFailed) return null;
  const manage = () => void openScreen('eventGuests', { event, onChanged: reload });
  return (
    <View>
      <SectionHeader
        title="Guests & Lineup"
        action={canManage ? { label: 'Manage', onPress: manage } : undefined}
        style={styles.title}
      />
      {hasFailed && <InlineError title="Guests unavailable" onRetry={reload} />}
      {guests.length === 0 && state === 'ready' && (
        <Text variant="cardBody" color="muted">
          Tag the players, performers or judges who’ll be here — they’ll show on their own profiles too.
        </Text>
      )}
      {guests.length > 0 && (
        <Rail label="Guests" bleed={GUTTER}>
          {guests.map((guest) => (
            <GuestCard
              key={guest.id}
              guest={guest}
              hype={hypeOf(guest.id)}
              onHype={() => toggleHype(guest.id)}
              // Organisers remove themselves with "Manage" instead.
              onLeave={
                userId && guest.user_id === userId && !canManage ? () => void removeSelf(guest.id) : undefined
              }
            />
          ))}
        </Rail>
      )}
    </View>
  );
}

interface GuestCardProps {
  guest: EventGuest;
  hype: PerformerHype;
  onHype: () => void;
  /** Set if this is the viewer's own card. */
  onLeave?: () => void;
}

function GuestCard({ guest, hype, onHype, onLeave }: GuestCardProps) {
  const colors = useColors();
  const { player, player_id, user_id, profile, role, team_side } = guest;
  const name = guestName(guest);
  const roleText = [role, team_side].flatMap((label) => (label ? [capitalize(label)] : [])).join(' · ');
  const ink = hype.mine ? colors.softInk(colors.danger) : colors.muted;
  const open = player_id
    ? () => void openScreen('talent', { playerId: player_id })
    : user_id
      ? () => void openProfile(user_id, profile ?? undefined)
      : null;
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PressableScale
        disabled={!open}
        accessibilityLabel={roleText ? `${name}, ${roleText}` : name}
        onPress={open}
        style={styles.person}
      >
        <Avatar
          name={name}
          url={(isGuestsOwnCard(guest) && player?.photo_url) || profile?.avatar_url}
          size={54}
        />
        <Text variant="row" numberOfLines={1} center>
          {name}
        </Text>
        {!!roleText && (
          <Text variant="caption" numberOfLines={1} center>
            {roleText}
          </Text>
        )}
      </PressableScale>
      <PressableScale
        accessibilityLabel={`Hype ${name}`}
        accessibilityState={{ selected: hype.mine }}
        hitSlop={7}
        onPress={onHype}
        style={[styles.hype, { backgroundColor: hype.mine ? colors.soft(colors.danger) : colors.fill }]}
      >
        <Icon name={hype.mine ? 'heart' : 'heart-outline'} material size={14} color={ink} />
        <Text variant="label" color={ink}>
          {hype.count}
        </Text>
      </PressableScale>
      {onLeave && (
        <PressableScale hitSlop={7} onPress={onLeave} style={styles.leave}>
          <Text variant="label" color="muted">
            Take me off
          </Text>
        </PressableScale>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  title: { marginTop: 0 },
  card: { width: 138, borderRadius: 18, borderWidth: 1, padding: SPACING.md, alignItems: 'center', gap: 10 },
  person: { alignItems: 'center', gap: SPACING.xs, alignSelf: 'stretch', borderRadius: 14 },
  hype: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 30,
    borderRadius: 15,
    paddingHorizontal: 12,
  },
  leave: { minHeight: 30, justifyContent: 'center' },
});
