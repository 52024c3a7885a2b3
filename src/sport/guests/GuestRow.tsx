import { StyleSheet, View } from 'react-native';
import { capital, guestName, isCardOfGuest, ratingText } from '../../data/sport/talentConfig';
import { SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { useAim } from '../../ui/useAim';
import { MarksForm } from './MarksForm';
import type { Guest, Marks } from './useEventGuests';

interface GuestRowProps {
  guest: Guest;
  isOpen: boolean;
  onToggle: () => void;
  onRemove: () => void;
  onSave: (marks: Partial<Marks>) => Promise<void>;
}

/** Somebody on the list; what they achieved opens below. */
export function GuestRow({ guest, isOpen, onToggle, onRemove, onSave }: GuestRowProps) {
  const roles = useRoles();
  const isMeant = useAim(guest.id);
  const { player, profile, role, team_side, award, rating } = guest;
  const name = guestName(guest);
  return (
    <View role="listitem" style={[styles.item, { borderBottomColor: roles.line }]}>
      <PersonRow
        avatar={{ name, url: (isCardOfGuest(guest) && player?.photo_url) || profile?.avatar_url, size: 40 }}
        title={name}
        caption={[
          capital(role),
          team_side && capital(team_side),
          award,
          rating !== null && `★ ${ratingText(rating)}`,
        ]
          .filter(Boolean)
          .join(' · ')}
        note={guest.isYoung ? 'Under 18: shown to your team' : undefined}
        end={
          <View style={styles.buttons}>
            <IconButton
              kind="plain"
              icon={isOpen ? 'chevron-up' : 'edit-2'}
              iconSize={18}
              label={isOpen ? `Close the score of ${name}` : `Score ${name}`}
              color={isOpen ? roles.primaryInk : roles.muted}
              onPress={onToggle}
            />
            <IconButton
              kind="plain"
              icon="x-circle"
              iconSize={18}
              label={`Remove ${name}`}
              color={roles.ink(roles.danger)}
              onPress={() => isMeant() && onRemove()}
            />
          </View>
        }
        style={styles.row}
      />
      {isOpen && <MarksForm guest={guest} onSave={onSave} />}
    </View>
  );
}

const styles = StyleSheet.create({
  item: { borderBottomWidth: 1 },
  row: { minHeight: 60 },
  buttons: { flexDirection: 'row', marginRight: -SPACING.md },
});
