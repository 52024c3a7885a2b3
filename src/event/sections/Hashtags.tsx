import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import type { OfPage } from '../useEventPage';
import { MetaChip } from './MetaChip';

/** Every tag of the event as people write it. */
export function Hashtags({ page: { event } }: OfPage) {
  if (!event.tags?.length) return null;
  return (
    <View style={styles.row}>
      {event.tags.map((tag) => (
        <MetaChip key={tag} label={`#${tag}`} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm } });
