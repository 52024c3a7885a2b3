import { StyleSheet, View } from 'react-native';
import { capitalize, formatRating, guestName, isGuestsOwnCard } from '../../data/sport/talentConfig';
import { SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { GuestResultForm } from './GuestResultForm';
import type { EditableEventGuest, GuestResult } from './usePerformerEditor';

interface EventGuestRowProps {
  guest: EditableEventGuest;
  isOpen: boolean;
  onToggle: () => void;
  onRemove: () => void;
  onSave: (changes: Partial<GuestResult>) => Promise<void>;
}

/** Tagged guest that expands to their results. */
export function EventGuestRow({ guest, isOpen, onToggle, onRemove, onSave }: EventGuestRowProps) {
  const colors = useColors();
  const isIntentional = useMisTapGuard(guest.id);
  const { player, profile, role, team_side, award, rating } = guest;
  const name = guestName(guest);
  return (
    <View role="listitem" style={[styles.item, { borderBottomColor: colors.line }]}>
      <PersonRow
        avatar={{ name, url: (isGuestsOwnCard(guest) && player?.photo_url) || profile?.avatar_url, size: 40 }}
        title={name}
        caption={[
          capitalize(role),
          team_side && capitalize(team_side),
          award,
          rating !== null && `★ ${formatRating(rating)}`,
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
              color={isOpen ? colors.primaryInk : colors.muted}
              onPress={onToggle}
            />
            <IconButton
              kind="plain"
              icon="x-circle"
              iconSize={18}
              label={`Remove ${name}`}
              color={colors.ink(colors.danger)}
              onPress={() => isIntentional() && onRemove()}
            />
          </View>
        }
        style={styles.row}
      />
      {isOpen && <GuestResultForm guest={guest} onSave={onSave} />}
    </View>
  );
}

const styles = StyleSheet.create({
  item: { borderBottomWidth: 1 },
  row: { minHeight: 60 },
  buttons: { flexDirection: 'row', marginRight: -SPACING.md },
});
