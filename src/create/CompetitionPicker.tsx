import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useBusy } from '../core/hooks/useBusy';
import { tell } from '../core/tell';
import { newId } from '../core/text/ids';
import { localDay } from '../core/time/time';
import { useRead } from '../data/kit/useRead';
import { TournamentEngine } from '../data/sport/tournamentEngine';
import { haptics } from '../device/haptics';
import { useAuth } from '../shell/session/useAuth';
import { SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { Group } from '../ui/form/Group';
import { InlineError } from '../ui/InlineError';
import { Pill } from '../ui/Pill';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';

interface CompetitionPickerProps {
  value: string | null;
  onChange?: (id: string | null) => void;
  /** What is typed as the name of a new league. */
  name: string;
  onName: (name: string) => void;
  /** Of a league that is made here. */
  sportType?: string;
}

/** A season begins in one year and ends in the next: "2027/28". */
export function seasonName(day = localDay()) {
  const year = Number(day.slice(0, 4));
  return `${year}/${String((year + 1) % 100).padStart(2, '0')}`;
}

/** Links the event to one of the organiser's competitions, or begins a league for it. */
export function CompetitionPicker(props: CompetitionPickerProps) {
  const userId = useAuth().user?.id;
  return userId ? <Choice key={userId} userId={userId} {...props} /> : null;
}

function Choice({
  userId,
  value,
  onChange,
  name,
  onName,
  sportType,
}: CompetitionPickerProps & { userId: string }) {
  const roles = useRoles();
  const [isOpened, setOpen] = useState(false);
  const isOpen = isOpened || !!name;
  /** What was typed before the field was closed. */
  const [closedName, setClosedName] = useState('');
  const [id, setId] = useState(newId);
  const [isCreating, startCreating, endCreating] = useBusy();
  const [made, setMade] = useState<{ id: string; name: string }[]>([]);
  const mine = useRead(userId, () => TournamentEngine.getMyCompetitions(userId));
  const found = (mine.value ?? []).filter(({ id }) => !made.some((one) => one.id === id));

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
    if (!created) return tell('Could not create competition', 'error');
    haptics.success();
    tell(`${created.name} created`, 'success');
    setMade((before) => [created, ...before]);
    onName('');
    setId(newId());
    setOpen(false);
    onChange?.(created.id);
  };

  return (
    <Group label="COMPETITION / LEAGUE (optional)">
      <Text variant="caption">Link this event to a tournament to unlock governance & predictions.</Text>
      {mine.state === 'loading' && !mine.value ? (
        <ActivityIndicator size={20} color={roles.primaryInk} style={styles.waiting} />
      ) : (
        <View style={styles.chips}>
          <View role="radiogroup" aria-label="Competition" style={styles.chips}>
            <Pill role="radio" label="None" selected={!value} onPress={() => onChange?.(null)} />
            {[...made, ...found].map((one) => (
              <Pill
                key={one.id}
                role="radio"
                label={one.name}
                selected={value === one.id}
                onPress={() => onChange?.(one.id)}
              />
            ))}
          </View>
          <Pill
            icon="plus"
            label="New"
            accessibilityLabel="New competition"
            onPress={() => {
              setOpen(!isOpen);
              setClosedName(name);
              onName(isOpen ? '' : closedName);
            }}
            style={[styles.fresh, { borderColor: roles.tintLine }]}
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
    </Group>
  );
}

const styles = StyleSheet.create({
  waiting: { alignSelf: 'flex-start' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm, flexShrink: 1 },
  fresh: { borderWidth: 1, borderStyle: 'dashed' },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flex: 1 },
});
