import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PersonResult } from '../../data/events/feeds/searchAll';
import { floorScore } from '../../data/people/ranks';
import type { Event } from '../../data/records';
import { openEvent, openProfile } from '../../shell/screens';
import { ROW_GAP, SPACING } from '../../theme';
import { EmptyState, type EmptyStateProps } from '../../ui/EmptyState';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { CalEventCard, EventRowSkeleton } from '../CalEventCard';
import type { SearchState } from './useSearch';

export interface SearchResultsProps {
  search: SearchState;
  /** Events to show; defaults to all results. */
  events?: Event[];
  /** Omitted if people aren't searched. */
  people?: PersonResult[];
  /** Content above the events. */
  head?: ReactNode;
  empty: Pick<EmptyStateProps, 'title' | 'message' | 'action'>;
}

/** Search results, shown instead of the page. */
export function SearchResultList({
  search,
  events = search.results.events,
  people = [],
  head,
  empty,
}: SearchResultsProps) {
  const hasEvents = events.length > 0;
  return (
    <View role="region" aria-label="Search results" style={styles.list}>
      <ListStates
        state={search.state}
        label="Search"
        onRetry={search.retry}
        skeleton={
          <View>
            {[0, 1, 2].map((index) => (
              <EventRowSkeleton key={index} />
            ))}
          </View>
        }
        empty={<EmptyState icon="search" {...empty} />}
      >
        {people.length > 0 && (
          <View style={styles.people}>
            <Text variant="over" role="heading">
              People
            </Text>
            {people.map((person) => (
              <PersonResultRow key={person.id} person={person} />
            ))}
          </View>
        )}
        {hasEvents && head}
        {hasEvents && (
          <View>
            {events.map((event) => (
              <CalEventCard key={event.id} event={event} showDate onPress={openEvent} />
            ))}
          </View>
        )}
      </ListStates>
    </View>
  );
}

function PersonResultRow({ person }: { person: PersonResult }) {
  const { id, username, avatar_url, bio, location } = person;
  const score = floorScore(person.vibe_score);
  return (
    <PersonRow
      avatar={{ name: username, url: avatar_url, size: 46 }}
      title={`@${username}`}
      caption={bio || location || undefined}
      note={(bio && location) || undefined}
      end={
        <View style={styles.score} role="img" aria-label={`Vibe score ${score}`}>
          <Icon name="zap" size={14} color="primaryInk" />
          <Text variant="label" color="primaryInk">
            {score}
          </Text>
        </View>
      }
      onPress={() => openProfile(id, { id, username, avatar_url })}
    />
  );
}

const styles = StyleSheet.create({
  list: { gap: ROW_GAP },
  people: { gap: SPACING.xs },
  score: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
});
