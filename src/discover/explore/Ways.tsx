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

/** Leads to the marketplace: on top of the page, or further down until the app's whole launch. */
export const Services = ({ onTop }: { onTop: boolean }) =>
  onTop !== LAUNCH_MINIMAL &&
  hasDoor('services') && (
    <View style={styles.ways}>
      <Pointer
        icon="truck"
        title={onTop ? 'Yolv services · live' : 'Yolv services'}
        line={`Bakkie hire · Muscle · Event logistics${onTop ? '. Reliable Ravazu active near you.' : ''}`}
        color="#10b981"
        end="arrow-right"
        onPress={() => openDoor('services', {})}
      />
    </View>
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
      <Services onTop />
      {people.length > 0 && <View style={styles.ways}>{people}</View>}
    </>
  );
}

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', gap: ROW_GAP, marginTop: ROW_GAP },
});
