/*
 * Lets the host search the RSVPs of an event and export them. The typed text goes into the guest
 * query, whose pages `PagedGuestList` renders; this component supplies the captions, status pills
 * and header. The export takes the event alone, so the search doesn't narrow it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import type { Event } from '../../data/records';
import { SIGNAL_COLORS, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Pill } from '../../ui/Pill';
import { SearchField } from '../../ui/SearchField';
import { useGuestList } from '../useGuestList';
import { exportRSVPs } from './exportRSVPs';
import { PagedGuestList } from './PagedGuestList';

/**
 * Statuses without an entry get the danger colour.
 */
const STATUS_COLORS: Record<string, string> = { going: SIGNAL_COLORS.success, maybe: SIGNAL_COLORS.warning };

/** All RSVPs of any status. */
export function GuestListTab({ event }: { event: Event }) {
  // One time serves all rows, so their ages are measured from the same moment.
  const now = useMinute().getTime();
  const [text, setText] = useState('');
  const [isExporting, setExporting] = useState(false);
  const guests = useGuestList(event.id, { text });
  // The flag shows the button as busy while the export runs.
  const exportAll = async () => {
    setExporting(true);
    await exportRSVPs(event);
    setExporting(false);
  };
  // A check-in takes precedence over the answer: a "maybe" guest who was checked in shows a green
  // "CHECKED IN". Otherwise the status becomes the label, with its first underscore turned into a
  // space.
  return (
    <PagedGuestList
      guests={guests}
      empty={text ? 'Nobody on the guest list matches.' : 'Nobody has answered yet.'}
      caption={({ created_at }) => timeAgo(created_at, now)}
      end={({ status, checked_in_at }) => (
        <Pill
          small
          soft
          selected
          icon={checked_in_at ? 'check' : undefined}
          label={checked_in_at ? 'CHECKED IN' : status.replace('_', ' ').toUpperCase()}
          color={checked_in_at ? SIGNAL_COLORS.success : (STATUS_COLORS[status] ?? SIGNAL_COLORS.danger)}
        />
      )}
      top={
        <View style={styles.top}>
          <SearchField
            placeholder="Search guests…"
            value={text}
            onChangeText={setText}
            autoCapitalize="none"
            style={styles.search}
          />
          <Button
            kind="soft"
            icon="download"
            label="Export CSV"
            busy={isExporting}
            onPress={() => void exportAll()}
          />
        </View>
      }
    />
  );
}

/**
 * The search field takes the width that the export button leaves.
 */
const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingVertical: SPACING.md },
  search: { flex: 1 },
});
