import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { longDate, shortDate } from '../../../core/time/dates';
import { useRead } from '../../../data/kit/useRead';
import type { ReleaseNote } from '../../../data/progress/appUpdates';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';
import { LinkRow } from '../LinkPanel';
import { fetchReleaseNotes, RELEASE_NOTES } from '../releaseNotes';

/** Expandable list of the app's release notes. */
export function ReleaseNotesRow() {
  const [isOpen, setOpen] = useState(false);
  return (
    <View>
      <LinkRow
        icon="refresh-cw"
        title="App Upgrades"
        description="What is new in the app"
        endIcon={isOpen ? 'chevron-up' : 'chevron-down'}
        expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen && <ReleaseNotes />}
    </View>
  );
}

function ReleaseNotes() {
  const { value: notes = RELEASE_NOTES } = useRead('notes', fetchReleaseNotes);
  const [isExpanded, setExpanded] = useState(false);
  const visibleNotes = isExpanded ? notes : notes.slice(0, 1);
  return (
    <View style={styles.notes}>
      {visibleNotes.map((note, index) => (
        <ReleaseNoteItem key={note.id} note={note} isFirst={index === 0} isLatest={!isExpanded} />
      ))}
      {notes.length > 1 && (
        <Button
          kind="ghost"
          icon={isExpanded ? 'chevron-up' : 'chevron-down'}
          iconAt="end"
          label={isExpanded ? 'Show less' : `See all ${notes.length} updates`}
          onPress={() => setExpanded(!isExpanded)}
        />
      )}
    </View>
  );
}

function ReleaseNoteItem({
  note,
  isFirst,
  isLatest,
}: {
  note: ReleaseNote;
  isFirst: boolean;
  isLatest: boolean;
}) {
  const colors = useColors();
  const day = note.released_at ?? '';
  return (
    <View
      style={[
        styles.note,
        { backgroundColor: colors.surface, borderColor: isFirst ? colors.tintLine : colors.line },
      ]}
    >
      <View style={styles.line}>
        <View style={[styles.badge, { backgroundColor: colors.fill }]}>
          <Text variant="over">{note.type || 'Update'}</Text>
        </View>
        {!!note.version && <Text variant="small">v{note.version}</Text>}
        {isLatest && (
          <View style={[styles.badge, { backgroundColor: colors.primary }]}>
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
  notes: { gap: ROW_GAP, paddingHorizontal: SPACING.md, paddingBottom: SPACING.md },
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
