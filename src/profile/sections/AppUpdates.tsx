/*
 * Lists release notes in a section that starts closed. The notes appear as readAppUpdates returns
 * them, with no filtering or sorting here. Each row takes its icon and colour from a table keyed
 * by the note's type, and leaves out the parts that the note lacks.
 */
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { useRead } from '../../data/kit/useRead';
import { type ReleaseNote, readAppUpdates } from '../../data/progress/appUpdates';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

/**
 * Shared by two keys of the table below, so that both spellings look the same.
 */
const FEATURE_STYLE = { icon: 'star', color: '#00f2ff' };
const IMPROVEMENT_STYLE = { icon: 'trending-up', color: '#8b5cf6' };
/**
 * Keys must be lower case, because the row lowers the type before the lookup. A type without an
 * entry still gets a row, in the fallback style.
 */
const UPDATE_TYPE_STYLES = new Map([
  ['feature', FEATURE_STYLE],
  ['feat', FEATURE_STYLE],
  ['fix', { icon: 'tool', color: '#10b981' }],
  ['improvement', IMPROVEMENT_STYLE],
  ['perf', IMPROVEMENT_STYLE],
  ['security', { icon: 'shield', color: '#ef4444' }],
]);

/** Release notes that are newer than this build; renders nothing without any. */
export default function AppUpdates() {
  const { value: notes } = useRead('updates', readAppUpdates);
  // Covers both a missing value and an empty list, so no empty section is shown.
  if (!notes?.length) return null;
  return (
    <CollapsibleSection title="App Updates" icon="refresh-cw" defaultOpen={false}>
      {notes.map((note) => (
        <ReleaseNoteRow key={note.id} {...note} />
      ))}
    </CollapsibleSection>
  );
}

function ReleaseNoteRow({ type, title, description, version, released_at }: ReleaseNote) {
  const colors = useColors();
  // "Feat" is looked up as "feat" and gets the star. A note without a type is looked up as an
  // empty string, which has no entry, so it gets the zap icon in the theme's primary colour. The
  // fallback is built here because that colour comes from a hook.
  const { icon, color } = UPDATE_TYPE_STYLES.get(type?.toLowerCase() ?? '') ?? {
    icon: 'zap',
    color: colors.primary,
  };
  // Icon and type label share this ink, derived from the same colour as the tile behind the icon.
  const ink = colors.softInk(color);
  const day = shortDate(released_at, { year: true });
  // The last text drops empty parts before joining: version 2.1 gives "v2.1", a dot and the day,
  // while a note without a version shows the day alone, without a stray dot.
  return (
    <View style={styles.note}>
      <View style={[styles.tile, { backgroundColor: colors.soft(color) }]}>
        <Icon name={icon} size={16} color={ink} />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text variant="row" style={styles.title}>
            {title}
          </Text>
          {!!type && (
            <Text variant="over" color={ink}>
              {type}
            </Text>
          )}
        </View>
        {!!description && (
          <Text variant="cardBody" color="muted">
            {description}
          </Text>
        )}
        <Text variant="small">{[version && `v${version}`, day].filter(Boolean).join(' · ')}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { flexDirection: 'row', gap: ROW_GAP },
  tile: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.badge,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  title: { flex: 1, minWidth: 0 },
});
