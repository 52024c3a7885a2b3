import { StyleSheet, View } from 'react-native';
import { LAUNCH_MINIMAL } from '../../core/settings/features';
import { hasDoor, openDoor } from '../../shell/doors';
import { ROW_GAP } from '../../theme';
import { Pill } from '../../ui/Pill';
import { Pointer } from './Pointer';

/** Leads to the best of every talent, once there is such a place. */
export const TalentPill = () =>
  hasDoor('talentBoard') && (
    <Pill
      icon="award"
      label="Rovor"
      accessibilityLabel="Open Talent Rovor leaderboard"
      onPress={() => openDoor('talentBoard', {})}
    />
  );

/** Ways to people and helpers, as far as they exist. */
export function Ways() {
  const people = [
    hasDoor('directory') && (
      <Pointer
        key="directory"
        icon="users"
        title="Find Ravazu"
        line="Search & connect"
        onPress={() => openDoor('directory', {})}
      />
    ),
    hasDoor('whoWasThere') && (
      <Pointer
        key="whoWasThere"
        icon="clock"
        title="Who Was There"
        line="Find by time & place"
        color="#f97316"
        onPress={() => openDoor('whoWasThere', {})}
      />
    ),
  ].filter(Boolean);
  return (
    <>
      {!LAUNCH_MINIMAL && hasDoor('services') && (
        <View style={styles.ways}>
          <Pointer
            icon="truck"
            title="Yolv services · live"
            line="Bakkie hire · Muscle · Event logistics. Reliable Ravazu active near you."
            color="#10b981"
            end="arrow-right"
            onPress={() => openDoor('services', {})}
          />
        </View>
      )}
      {people.length > 0 && <View style={styles.ways}>{people}</View>}
    </>
  );
}

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', gap: ROW_GAP, marginTop: ROW_GAP },
});
