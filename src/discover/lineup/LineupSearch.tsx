import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import { SearchResults } from '../search/SearchResults';
import type { Search } from '../search/useSearch';
import { countOf, isListed } from './days';
import { scoreEvent, tokensOf } from './scoreEvent';
import type { Lineup } from './useLineup';

/** What the search found across all dates, narrowed like the days are. */
export function LineupSearch({ search, lineup }: { search: Search; lineup: Lineup }) {
  const { filter, setFilter, ownIds } = lineup;
  const now = useMinute().getTime();
  const tokens = tokensOf(search.text);
  const found = search.found.events;
  const events = found
    .filter((event) => isListed(event, filter, ownIds))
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
          {search.state === 'loading' ? 'Searching…' : search.state === 'ready' ? countOf(events.length) : ''}
        </Text>
      </View>
      <SearchResults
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
