import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { MatchManager } from '../../data/sport/matches';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import { useWindow } from '../../ui/useWindow';
import { participantNoun } from './matchRounds';
import { suggestNextMatch } from './suggestNextMatch';
import type { MatchDayTabProps } from './useMatchDay';

interface AddFixtureSheetProps extends MatchDayTabProps {
  /** Created on this device, so that a retry doesn't add a second fixture. */
  id: string;
  onClose: () => void;
}

/** Form to add a match between two teams. */
export function AddFixtureSheet({ id, day, onClose }: AddFixtureSheetProps) {
  const { hasSheetCards: hasKeys } = useWindow();
  const teams = day.teams.value ?? [];
  // Suggests the next match until the user chooses teams. The suggestion changes if a co-host adds the same
  // match.
  const otherFixtures = day.fixtures.value?.filter((fixture) => fixture.id !== id) ?? [];
  const [selectedMatch, setSelectedMatch] = useState<ReturnType<typeof suggestNextMatch> | null>(null);
  const match = selectedMatch ?? suggestNextMatch(teams, otherFixtures);
  const updateMatch = (changes: Partial<typeof match>) =>
    setSelectedMatch((now) => ({ ...(now ?? match), ...changes }));
  const [isSaving, startSaving, endSaving] = useBusy();
  const noun = participantNoun(day.meta);
  const options = teams.map((team) => ({ key: team.id, label: team.name }));

  const save = async () => {
    const { home, away, round } = match;
    if (!home || !away) return showToast(`Select both ${noun.toLowerCase()}s`, 'error');
    if (home === away) return showToast(`${noun}s must be different`, 'error');
    if (!startSaving()) return;
    setSelectedMatch(match);
    try {
      await MatchManager.create(day.event.id, {
        id,
        home_team_id: home,
        away_team_id: away,
        round: round.trim(),
        status: 'scheduled',
      });
      showToast('Fixture created', 'success');
      day.reload();
      onClose();
    } catch (error) {
      showToast(messageOf(error) || 'Could not create the fixture. Try again.', 'error');
      endSaving();
    }
  };

  return (
    <Sheet
      title="Add Fixture"
      closeOnBackdrop={false}
      onClose={onClose}
      footer={<Button label="Create Fixture" busy={isSaving} onPress={() => void save()} />}
    >
      <View style={styles.fields}>
        {(['home', 'away'] as const).map((side) => (
          <FieldGroup key={side} label={`${side} ${noun}`.toUpperCase()}>
            <ChipRow
              label={`${side} ${noun.toLowerCase()}`}
              wrap={hasKeys}
              bleed={hasKeys ? 0 : SPACING.lg}
              options={options}
              value={match[side]}
              onChange={(team) => updateMatch({ [side]: team })}
            />
          </FieldGroup>
        ))}
        <TextField
          label="Round"
          placeholder="Round 1 / Group A"
          value={match.round}
          onChangeText={(round) => updateMatch({ round })}
          onSubmitEditing={() => void save()}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ fields: { gap: SPACING.md } });
