import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { MatchManager } from '../../data/sport/matches';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Group } from '../../ui/form/Group';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import { useWindow } from '../../ui/useWindow';
import { nextMatch } from './nextMatch';
import { nounOf } from './rounds';
import type { OfMatchDay } from './useMatchDay';

interface AddFixtureProps extends OfMatchDay {
  /** Given by the phone: a second try makes no second fixture. */
  id: string;
  onClose: () => void;
}

/** Who plays whom. */
export function AddFixture({ id, day, onClose }: AddFixtureProps) {
  const { cards: hasKeys } = useWindow();
  const teams = day.teams.value ?? [];
  // Until somebody chooses here: a co-host who adds the same match meanwhile leaves the next one.
  const others = day.fixtures.value?.filter((fixture) => fixture.id !== id) ?? [];
  const [chosen, setChosen] = useState<ReturnType<typeof nextMatch> | null>(null);
  const match = chosen ?? nextMatch(teams, others);
  const choose = (part: Partial<typeof match>) => setChosen((now) => ({ ...(now ?? match), ...part }));
  const [isSaving, startSaving, endSaving] = useBusy();
  const noun = nounOf(day.meta);
  const options = teams.map((team) => ({ key: team.id, label: team.name }));

  const save = async () => {
    const { home, away, round } = match;
    if (!home || !away) return tell(`Select both ${noun.toLowerCase()}s`, 'error');
    if (home === away) return tell(`${noun}s must be different`, 'error');
    if (!startSaving()) return;
    setChosen(match);
    try {
      await MatchManager.create(day.event.id, {
        id,
        home_team_id: home,
        away_team_id: away,
        round: round.trim(),
        status: 'scheduled',
      });
      tell('Fixture created', 'success');
      day.reload();
      onClose();
    } catch (error) {
      tell(messageOf(error) || 'Could not create the fixture. Try again.', 'error');
      endSaving();
    }
  };

  return (
    <Sheet
      title="Add Fixture"
      closeOnVeil={false}
      onClose={onClose}
      footer={<Button label="Create Fixture" busy={isSaving} onPress={() => void save()} />}
    >
      <View style={styles.fields}>
        {(['home', 'away'] as const).map((side) => (
          <Group key={side} label={`${side} ${noun}`.toUpperCase()}>
            <ChipRow
              label={`${side} ${noun.toLowerCase()}`}
              wrap={hasKeys}
              bleed={hasKeys ? 0 : SPACING.lg}
              options={options}
              value={match[side]}
              onChange={(team) => choose({ [side]: team })}
            />
          </Group>
        ))}
        <TextField
          label="Round"
          placeholder="Round 1 / Group A"
          value={match.round}
          onChangeText={(round) => choose({ round })}
          onSubmitEditing={() => void save()}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ fields: { gap: SPACING.md } });
