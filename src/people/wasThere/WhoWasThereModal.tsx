import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow, useToday } from '../../core/hooks/useMinute';
import { genderKey } from '../../core/text/gender';
import { timeAgo } from '../../core/time/ago';
import type { PastVisitor } from '../../data/ranking/discoveryManager';
import { HIDDEN_NAMES_TEXTS, useHiddenNamesReason } from '../../eventkit/useHiddenNamesReason';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { PressableScale } from '../../ui/PressableScale';
import { SearchField } from '../../ui/SearchField';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { FilterPills } from '../search/FilterPills';
import { FiltersHeader } from '../search/FiltersHeader';
import { PeopleSearchPage } from '../search/PeopleSearchPage';
import { PersonResultRow } from '../search/PersonResultRow';
import { selectedTraitLabels } from '../search/personTraits';
import { TraitPills } from '../search/TraitPills';
import { PastTimeField } from './PastTimeField';
import { PAST_VISITOR_TRAITS } from './pastVisitorTraits';
import { dayAndTimeText, findPeriodProblem } from './searchPeriod';
import { type PastVisitorResults, usePastVisitorSearch } from './usePastVisitorSearch';

/**
 * Shown when a search exceeds the daily limit. This can happen on the first one, because a search for last
 * night may cover two nights.
 */
const SEARCH_LIMIT_TEXT = 'Too many nights for one day';

const filterCountText = (count: number) => `${count} filter${count === 1 ? '' : 's'}`;

const searchSummaryText = ({ span, venue, filters }: PastVisitorResults) =>
  [
    `${dayAndTimeText(span.from)} → ${dayAndTimeText(span.to)}`,
    venue ? `"${venue}"` : 'All venues',
    filters > 0 && filterCountText(filters),
  ]
    .filter(Boolean)
    .join(' · ');

/** Searches people who checked in at a place and time. */
export default function WhoWasThereModal({ onClose }: ScreenProps<'whoWasThere'>) {
  const visitorSearch = usePastVisitorSearch();
  const { period, filters, results, state, description, setDescription, name, setName } = visitorSearch;
  const [isOpen, setOpen] = useState(false);
  const problem = findPeriodProblem(period, useToday());
  const reason = useHiddenNamesReason(useAuth().user?.id ?? null);
  const friendsOnlyText = (reason === 'incognito' || reason === 'newcomer') && HIDDEN_NAMES_TEXTS[reason];
  const traits = selectedTraitLabels(PAST_VISITOR_TRAITS, description);
  const [isDescribing, setDescribing] = useState(false);
  const active = [
    ...(name.trim() ? [{ label: `"${name.trim()}"`, onRemove: () => setName('') }] : []),
    ...traits.map(({ trait, label }) => ({
      label,
      onRemove: () => setDescription({ ...description, [trait]: null }),
    })),
  ];
  const isSearching = state === 'searching';
  // Collapse the filters, as the results are shown below them.
  const search = () => {
    setOpen(false);
    visitorSearch.search();
  };

  return (
    <PeopleSearchPage
      title="Who Was There?"
      caption="Find Ravazu at a place & time"
      end={
        state !== 'idle' && (
          <IconButton kind="plain" icon="rotate-ccw" label="Start again" onPress={visitorSearch.reset} />
        )
      }
      head={(isTwoPane) => (
        <>
          <SearchField
            icon="map-pin"
            placeholder="e.g. Old Foundry, City Stadium"
            label="Venue"
            value={visitorSearch.venue}
            onChangeText={visitorSearch.setVenue}
            onSubmitEditing={search}
          />
          <View style={styles.ends} role="group" aria-label="Date & Time Range">
            <PastTimeField
              label="From"
              value={period.from}
              onChange={(from) => visitorSearch.setEnd('from', from)}
            />
            <PastTimeField label="To" value={period.to} onChange={(to) => visitorSearch.setEnd('to', to)} />
          </View>
          {problem ? (
            <InlineError title={problem} />
          ) : (
            <Text variant="small">
              Up to 48 hours, within the last 30 days; {reason === 'newcomer' ? 'two' : 'three'} nights a day
            </Text>
          )}
          <Button
            icon="search"
            label={`Search${filters > 0 ? ` with ${filterCountText(filters)}` : ''}`}
            busy={isSearching}
            disabled={!!problem}
            onPress={search}
          />
          <FilterPills
            opener={
              isTwoPane
                ? null
                : {
                    label: `Filters${filters > 0 ? ` (${filters})` : ''}`,
                    isOpen,
                    onPress: () => setOpen(!isOpen),
                  }
            }
            active={active}
          />
        </>
      )}
      filters={(isTwoPane) => (
        <>
          <FiltersHeader
            title="Description Filters"
            isActive={filters > 0}
            onClear={visitorSearch.clearFilters}
          />
          <View style={styles.name}>
            <Text variant="over">Username / Name</Text>
            <SearchField
              placeholder="@username or display name..."
              label="Username or name"
              value={name}
              onChangeText={setName}
              onSubmitEditing={search}
            />
          </View>
          <CollapsibleFilter
            title="Describe"
            note={traits.length ? `${traits.length} chosen` : ''}
            isOpen={isDescribing}
            onToggle={() => setDescribing(!isDescribing)}
          />
          {isDescribing && (
            <TraitPills
              groups={PAST_VISITOR_TRAITS}
              description={description}
              onChange={setDescription}
              isTwoPane={isTwoPane}
              bleed={SPACING.md}
            />
          )}
        </>
      )}
      areFiltersOpen={isOpen}
      summary={
        <>
          {state === 'error' && results && (
            <InlineError title="The search failed" onRetry={visitorSearch.search} />
          )}
          {state === 'quotaReached' && results && <InlineError title={SEARCH_LIMIT_TEXT} />}
          {results && results.people.length > 0 && (
            <View style={styles.summary} aria-live="polite">
              <Text variant="heading">
                {results.people.length} {results.people.length === 1 ? 'Raroz' : 'Ravazu'}
              </Text>
              <Text variant="caption">{searchSummaryText(results)}</Text>
              {friendsOnlyText && <Text variant="caption">{friendsOnlyText}</Text>}
              {results.isTruncated && (
                <Text variant="caption">
                  These are among the last 200 who came. Name the place or bring the times closer to see
                  others.
                </Text>
              )}
            </View>
          )}
        </>
      }
      people={results?.people ?? []}
      renderPerson={(person) => <PastVisitorRow person={person} />}
      empty={
        isSearching ? (
          <View role="status" aria-busy style={styles.loading}>
            <Text variant="caption">Scanning checkins...</Text>
            <SkeletonRows count={5} avatar={52} />
          </View>
        ) : state === 'error' ? (
          <ErrorState
            title="The search failed"
            message="Check your connection and try again."
            onRetry={visitorSearch.search}
          />
        ) : state === 'quotaReached' ? (
          <EmptyState
            icon="clock"
            title={SEARCH_LIMIT_TEXT}
            message="To protect people's privacy, you can search three nights a day, as a new member two. A night ends at five in the morning: bring From and To closer, or come back tomorrow."
          />
        ) : results && friendsOnlyText ? (
          <EmptyState icon="clock" title="Nobody found" message={friendsOnlyText} />
        ) : visitorSearch.hasNoVisit ? (
          <EmptyState icon="map-pin" title="Touch down at events to find the people you met there." />
        ) : results ? (
          <EmptyState
            icon="clock"
            title="Nobody found"
            message={
              results.isTruncated
                ? 'Only the last 200 who came were looked through. Name the place or bring the times closer.'
                : 'No checkins match that description in the selected time range. Try a wider range, different venue, or fewer filters.'
            }
          />
        ) : (
          <SearchIntro />
        )
      }
      onClose={onClose}
    />
  );
}

function CollapsibleFilter(props: { title: string; note: string; isOpen: boolean; onToggle: () => void }) {
  const { title, note, isOpen, onToggle } = props;
  return (
    <PressableScale
      accessibilityLabel={[title, note].filter(Boolean).join(', ')}
      accessibilityState={{ expanded: isOpen }}
      aria-expanded={isOpen}
      scaleTo={0.98}
      onPress={onToggle}
      style={styles.fold}
    >
      <Text variant="row" style={styles.title}>
        {title}
      </Text>
      <Text variant="caption">{note}</Text>
      <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />
    </PressableScale>
  );
}

function SearchIntro() {
  const colors = useColors();
  return (
    <View style={styles.before}>
      <View style={[styles.panel, styles.hint, { backgroundColor: colors.fill }]}>
        <Icon name="shield" size={18} color="primaryInk" />
        <Text variant="row" style={styles.title}>
          Only people who let themselves be found show up.
        </Text>
      </View>
      <View style={styles.hint}>
        <Icon name="search" size={18} color="muted" />
        <Text variant="caption" style={styles.title}>
          Met somebody? Enter the place and the time: you see people who were there with you.
        </Text>
      </View>
    </View>
  );
}

const GENDER_LABELS = { male: 'Male', female: 'Female', non_binary: 'Non-binary' };

/** Returns e.g. "Long hair", but "Braids". */
const hairText = (style: string | null) =>
  style && (/^(bald|braids|locs|weave)/i.test(style) ? style : `${style} hair`);

function PastVisitorRow({ person }: { person: PastVisitor }) {
  const colors = useColors();
  const gender = genderKey(person.gender);
  const age = useNow((now) => timeAgo(person.checked_in_at, now.getTime()));
  const tags = [gender && GENDER_LABELS[gender], hairText(person.hair_style)].filter((tag) => !!tag);
  return (
    <PersonResultRow
      person={person}
      time={age}
      detailsLabel={[person.venue_name, ...tags, age].filter((text) => !!text).join(', ')}
    >
      {!!person.venue_name && (
        <View style={styles.venue}>
          <Icon name="map-pin" size={13} color="muted" />
          <Text variant="caption" numberOfLines={1} style={styles.title}>
            {person.venue_name}
          </Text>
        </View>
      )}
      {tags.length > 0 && (
        <View style={styles.tags}>
          {tags.map((tag) => (
            <View key={tag} style={[styles.tag, { backgroundColor: colors.fill }]}>
              <Text variant="small" color="text">
                {tag}
              </Text>
            </View>
          ))}
        </View>
      )}
    </PersonResultRow>
  );
}

const styles = StyleSheet.create({
  ends: { flexDirection: 'row', gap: 10 },
  title: { flex: 1 },
  name: { gap: SPACING.sm },
  fold: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, borderRadius: 8 },
  before: { gap: SPACING.xs, paddingTop: SPACING.md },
  hint: { flexDirection: 'row', gap: ROW_GAP, padding: SPACING.md },
  panel: { borderRadius: RADIUS.glass },
  summary: { gap: 2, paddingTop: SPACING.xs },
  loading: { gap: ROW_GAP, paddingTop: SPACING.sm },
  venue: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: 3 },
  tag: { borderRadius: 8, paddingHorizontal: 8, paddingVertical: 3 },
});
