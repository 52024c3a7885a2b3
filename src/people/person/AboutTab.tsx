/*
 * Shows a person's profile texts as labelled rows, then their pictures and the totals of the
 * community. The texts come with `person`, and a fallback stands in for each missing one, so the
 * rows stay the same for everybody. Only the totals are read here.
 */
import { StyleSheet, View } from 'react-native';
import { formatCount } from '../../core/text/formatCount';
import { useRead } from '../../data/kit/useRead';
import { RetentionManager } from '../../data/progress/retentionManager';
import { IDENTITY_MODES, isIdentityMode } from '../../shell/identity/modes';
import { ROW_GAP, SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';
import { PersonGallery } from './PersonGallery';
import type { PersonProfile } from './usePersonProfile';

/** Public profile texts, and the numbers of all users and events in the app. */
export function AboutTab({ person }: { person: NonNullable<PersonProfile['person']> }) {
  // The key names no person because the totals are the same on every profile. Until they are read,
  // or if that fails, their group is left out.
  const { value: community } = useRead('community', () => RetentionManager.getGlobalStats());
  const { career_title, career_description, looks_description, bio, location, identity_mode } = person;
  // Dropping missing parts avoids a dangling dash: "Chef" without a description stays "Chef".
  const career = [career_title, career_description].filter(Boolean).join(' — ');
  // A missing or unknown mode becomes 'public', so that the label lookup below has an entry to
  // read.
  const mode = isIdentityMode(identity_mode) ? identity_mode : 'public';
  // Each entry is icon, label and value. Labels serve as React keys and must stay unique. A career
  // description without a title isn't shown.
  const rows = [
    ['briefcase', 'Career', career_title ? career : 'Career not set'],
    ['eye', 'Looks & Aura', looks_description || 'No aura description'],
    ['file-text', 'Bio', bio || 'No bio added yet'],
    ['map-pin', 'Location', location || 'Location not set'],
    ['shield', 'Identity Mode', IDENTITY_MODES[mode].label],
  ];
  return (
    <View style={styles.page}>
      {rows.map(([icon, label, value]) => (
        <View key={label} style={styles.row}>
          <Icon name={icon} size={18} color="muted" />
          <View style={styles.text}>
            <Text variant="over">{label.toUpperCase()}</Text>
            <Text>{value}</Text>
          </View>
        </View>
      ))}
      <PersonGallery pictures={person.profile_gallery ?? []} />
      {!!community && (community.users > 0 || community.events > 0) && (
        <View style={styles.group}>
          <Text variant="over">COMMUNITY</Text>
          <StatRow
            stats={[
              { label: 'Ravazu', value: formatCount(community.users) },
              { label: 'Zuzez', value: formatCount(community.events) },
            ]}
          />
        </View>
      )}
    </View>
  );
}

/**
 * `minWidth: 0` lets long texts shrink and wrap beside the icon instead of widening the row.
 */
const styles = StyleSheet.create({
  page: { gap: SPACING.md, paddingTop: SPACING.xs },
  row: { flexDirection: 'row', gap: ROW_GAP },
  text: { flex: 1, minWidth: 0, gap: 2 },
  group: { gap: SPACING.sm },
});
