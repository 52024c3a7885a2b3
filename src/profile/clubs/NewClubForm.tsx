/*
 * Renders the input fields for a new club and keeps no state of its own. Values come from the
 * `useNewClub` object in `form`, and each change goes back through its `set`. Creating the club is
 * left to the owner of that object, so this form has no submit button.
 */
import { StyleSheet, View } from 'react-native';
import { MOST } from '../../core/text/limits';
import { ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { CLUB_SPORT_TYPES, type useNewClub } from './useNewClub';

/**
 * The stored key is also the visible label, so renaming a sport changes what gets saved.
 */
const SPORTS = CLUB_SPORT_TYPES.map((key) => ({ key, label: key }));

/**
 * An unselected sport is '' in the fields but null for the chips, so it is converted in both
 * directions.
 */
export function NewClubForm({ form }: { form: ReturnType<typeof useNewClub> }) {
  // `set` merges, so each input passes just its own field. The text fields are locked while
  // `isBusy` is true.
  const { fields, set, isBusy } = form;
  return (
    <View style={styles.form}>
      <TextField
        label="Club name *"
        placeholder="e.g. Soweto Night Runners"
        value={fields.name}
        onChangeText={(name) => set({ name })}
        most={MOST['clubs.name']}
        counter
        editable={!isBusy}
      />
      <TextField
        label="Abbreviation"
        placeholder="e.g. SNR"
        autoCapitalize="characters"
        value={fields.short_name}
        onChangeText={(short_name) => set({ short_name })}
        maxLength={MOST['clubs.short_name']}
        editable={!isBusy}
      />
      <View style={styles.sport}>
        <Text variant="over">Sport / type</Text>
        <ChipRow
          mode="toggle"
          label="Sport / type"
          options={SPORTS}
          value={fields.sport_type || null}
          onChange={(sport_type) => set({ sport_type: sport_type ?? '' })}
          bleed={SPACING.lg}
        />
      </View>
      <TextField
        label="City"
        placeholder="e.g. Johannesburg"
        value={fields.city}
        onChangeText={(city) => set({ city })}
        most={MOST['clubs.city']}
        editable={!isBusy}
      />
      <TextField
        label="Bio"
        placeholder="About the club..."
        value={fields.bio}
        onChangeText={(bio) => set({ bio })}
        most={MOST['clubs.bio']}
        counter
        multiline
        editable={!isBusy}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: ROW_GAP, paddingTop: SPACING.xs },
  sport: { gap: 6 },
});
