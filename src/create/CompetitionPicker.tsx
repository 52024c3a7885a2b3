import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useBusy } from '../core/hooks/useBusy';
import { newId } from '../core/text/ids';
import { localDay } from '../core/time/time';
import { showToast } from '../core/toast';
import { useRead } from '../data/kit/useRead';
import { TournamentEngine } from '../data/sport/tournamentEngine';
import { haptics } from '../device/haptics';
import { useAuth } from '../shell/session/useAuth';
import { SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { FieldGroup } from '../ui/form/FieldGroup';
import { InlineError } from '../ui/InlineError';
import { Pill } from '../ui/Pill';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';

interface CompetitionPickerProps {
  value: string | null;
  onChange?: (id: string | null) => void;
  /** Typed name of a new league. */
  name: string;
  onName: (name: string) => void;
  /** Sport of a new league. */
  sportType?: string;
}

/** Returns the name of the season that starts this year, e.g. "2027/28". */
export function seasonName(day = localDay()) {
  const year = Number(day.slice(0, 4));
  return `${year}/${String((year + 1) % 100).padStart(2, '0')}`;
}

/** Links the event to one of the organizer's competitions, or creates a league for it. */
export function CompetitionPicker(props: CompetitionPickerProps) {
  const userId = useAuth().user?.id;
  return userId ? <CompetitionChips key={userId} userId={userId} {...props} /> : null;
}

function CompetitionChips({
  userId,
  value,
  onChange,
  name,
  onName,
  sportType,
}: CompetitionPickerProps & { userId: string }) {
  const colors = useColors();
  const [isOpened, setOpened] = useState(false);
  const isOpen = isOpened || !!name;
  /** Name typed before the field was closed, restored when it opens again. */
  const [closedName, setClosedName] = useState('');
  const [id, setId] = useState(newId);
  const [isCreating, startCreating, endCreating] = useBusy();
  const [createdLeagues, setCreatedLeagues] = useState<{ id: string; name: string }[]>([]);
  const mine = useRead(userId, () => TournamentEngine.getMyCompetitions(userId));
  const ownCompetitions = (mine.value ?? []).filter(
    ({ id }) => !createdLeagues.some((createdLeague) => createdLeague.id === id),
  );

  const create = async () => {
    if (!name.trim() || !startCreating()) return;
    haptics.medium();
    const created = await TournamentEngine.createCompetition({
      id,
      name,
      sport_type: sportType,
      kind: 'league',
      organizerId: userId,
      seasonName: seasonName(),
    });
    endCreating();
    if (!created) return showToast('Could not create competition', 'error');
    haptics.success();
    showToast(`${created.name} created`, 'success');
    setCreatedLeagues((before) => [created, ...before]);
    onName('');
    setId(newId());
    setOpened(false);
    onChange?.(created.id);
  };

  return (
    <FieldGroup label="COMPETITION / LEAGUE (optional)">
      <Text variant="caption">Link this event to a tournament to unlock governance & predictions.</Text>
      {mine.state === 'loading' && !mine.value ? (
        <ActivityIndicator size={20} color={colors.primaryInk} style={styles.waiting} />
      ) : (
        <View style={styles.chips}>
          <View role="radiogroup" aria-label="Competition" style={styles.chips}>
            <Pill role="radio" label="None" selected={!value} onPress={() => onChange?.(null)} />
            {[...createdLeagues, ...ownCompetitions].map((createdLeague) => (
              <Pill
                key={createdLeague.id}
                role="radio"
                label={createdLeague.name}
                selected={value === createdLeague.id}
                onPress={() => onChange?.(createdLeague.id)}
              />
            ))}
          </View>
          <Pill
            icon="plus"
            label="New"
            accessibilityLabel="New competition"
            onPress={() => {
              setOpened(!isOpen);
              setClosedName(name);
              onName(isOpen ? '' : closedName);
            }}
            style={[styles.fresh, { borderColor: colors.tintLine }]}
          />
        </View>
      )}
      {mine.state === 'error' && !mine.value && (
        <InlineError title="Your competitions could not be read" onRetry={mine.reload} />
      )}
      {isOpen && (
        <View style={styles.row}>
          <TextField
            hideLabel
            label="Name of the league"
            placeholder="e.g. Soweto Sunday League"
            value={name}
            onChangeText={onName}
            maxLength={100}
            returnKeyType="done"
            onSubmitEditing={() => void create()}
            style={styles.name}
          />
          <Button
            kind="soft"
            label={isCreating ? '…' : 'Create'}
            accessibilityLabel="Create competition"
            disabled={isCreating}
            onPress={() => void create()}
          />
        </View>
      )}
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  waiting: { alignSelf: 'flex-start' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm, flexShrink: 1 },
  fresh: { borderWidth: 1, borderStyle: 'dashed' },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flex: 1 },
});
