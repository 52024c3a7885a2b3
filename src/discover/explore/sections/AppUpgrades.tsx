import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { longDate, shortDate } from '../../../core/time/dates';
import { useRead } from '../../../data/kit/useRead';
import type { ReleaseNote } from '../../../data/progress/appUpdates';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';
import { Block } from '../Block';
import { fetchReleaseNotes, RELEASE_NOTES } from '../releaseNotes';

/** What is new in the app. */
export function AppUpgrades() {
  const { value: notes = RELEASE_NOTES } = useRead('notes', fetchReleaseNotes);
  const [isOpen, setOpen] = useState(false);
  const shown = isOpen ? notes : notes.slice(0, 1);
  return (
    <Block title="App Upgrades">
      <View style={{ gap: ROW_GAP }}>
        {shown.map((note, at) => (
          <Note key={note.id} note={note} isFirst={at === 0} isLatest={!isOpen} />
        ))}
      </View>
      {notes.length > 1 && (
        <Button
          kind="ghost"
          icon={isOpen ? 'chevron-up' : 'chevron-down'}
          iconAt="end"
          label={isOpen ? 'Show less' : `See all ${notes.length} updates`}
          onPress={() => setOpen(!isOpen)}
        />
      )}
    </Block>
  );
}

function Note({ note, isFirst, isLatest }: { note: ReleaseNote; isFirst: boolean; isLatest: boolean }) {
  const roles = useRoles();
  const day = note.released_at ?? '';
  return (
    <View
      style={[
        styles.note,
        { backgroundColor: roles.surface, borderColor: isFirst ? roles.tintLine : roles.line },
      ]}
    >
      <View style={styles.line}>
        <View style={[styles.badge, { backgroundColor: roles.fill }]}>
          <Text variant="over">{note.type || 'Update'}</Text>
        </View>
        {!!note.version && <Text variant="small">v{note.version}</Text>}
        {isLatest && (
          <View style={[styles.badge, { backgroundColor: roles.primary }]}>
            <Text variant="over" color="onPrimary">
              Latest
            </Text>
          </View>
        )}
        <Text variant="small" accessibilityLabel={longDate(day, { year: true })} style={styles.day}>
          {shortDate(day, { year: true })}
        </Text>
      </View>
      <Text variant="row">{note.title}</Text>
      {!!note.description && (
        <Text variant="cardBody" color="muted">
          {note.description}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  note: { padding: SPACING.md, gap: SPACING.xs, borderRadius: RADIUS.input, borderWidth: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingBottom: SPACING.xs },
  badge: {
    minHeight: 22,
    justifyContent: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
  day: { flex: 1, textAlign: 'right' },
});
