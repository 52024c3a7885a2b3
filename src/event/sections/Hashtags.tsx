import { StyleSheet, View } from 'react-native';
import { EVENT_TAG_MAP } from '../../data/events/eventTags';
import { SPACING } from '../../theme';
import type { EventPageProps } from '../useEventPage';
import { MetaChip } from './MetaChip';

/** Shows the event's custom tags. Predefined ones are shown as facts. */
export function Hashtags({ page: { event } }: EventPageProps) {
  const tags = event.tags?.filter((tag) => !Object.hasOwn(EVENT_TAG_MAP, tag));
  if (!tags?.length) return null;
  return (
    <View style={styles.row}>
      {tags.map((tag) => (
        <MetaChip key={tag} label={`#${tag}`} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm } });
