import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import { SearchResultList } from '../search/SearchResultList';
import type { SearchState } from '../search/useSearch';
import { eventCountText, matchesLineupFilter } from './lineupDays';
import { scoreEvent, searchTokensOf } from './scoreEvent';
import type { LineupState } from './useLineup';

/** Search results of all dates, filtered like the days. */
export function LineupSearchResults({ search, lineup }: { search: SearchState; lineup: LineupState }) {
  const { filter, setFilter, ownIds } = lineup;
  const now = useMinute().getTime();
  const tokens = searchTokensOf(search.text);
  const results = search.results.events;
  const events = results
    .filter((event) => matchesLineupFilter(event, filter, ownIds))
    .map((event) => ({ event, score: scoreEvent(event, tokens, now) }))
    .sort((a, b) => b.score - a.score)
    .map(({ event }) => event);
  const isNarrowed = filter.which !== 'all' || filter.category !== 'all';
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <Text variant="heading" style={styles.title}>
          Results
        </Text>
        <Text variant="caption" role="status">
          {search.state === 'loading'
            ? 'Searching…'
            : search.state === 'ready'
              ? eventCountText(events.length)
              : ''}
        </Text>
      </View>
      <SearchResultList
        search={search}
        events={events}
        head={<Text variant="caption">Across all dates · most relevant first</Text>}
        empty={{
          title: `No yolvs match “${search.text}”`,
          message: isNarrowed
            ? 'Searched only what you have chosen here.'
            : 'Searched every yolv by title, venue, city and category.',
          action: isNarrowed
            ? {
                label: 'Search all yolvs',
                kind: 'secondary',
                onPress: () => setFilter({ which: 'all', category: 'all' }),
              }
            : undefined,
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1 },
});
