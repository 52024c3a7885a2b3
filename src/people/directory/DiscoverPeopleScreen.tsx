import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { isOnline } from '../../data/people/isOnline';
import { getRank, wholeScore } from '../../data/people/ranks';
import { awayText } from '../../data/ranking/discoveryManager';
import type { DoorProps } from '../../shell/doors';
import { MembersOnly } from '../../shell/MembersOnly';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { SearchField } from '../../ui/SearchField';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { chosenOf } from '../finding/describe';
import { FilterPills } from '../finding/FilterPills';
import { FinderPage } from '../finding/FinderPage';
import { FoundRow } from '../finding/FoundRow';
import { SliderField } from '../finding/SliderField';
import { DescribePanel } from './DescribePanel';
import { SuggestedRail } from './SuggestedRail';
import { ANY_AGE, DIRECTORY_TRAITS, isAnyAge } from './traits';
import { type Directory, type ListedPerson, type PeopleMode, useDirectory } from './useDirectory';

const PEOPLE_MODES = [
  { key: 'all', label: 'All Ravazu', icon: 'users' },
  { key: 'online', label: 'Online Now', icon: 'zap' },
  { key: 'nearby', label: 'Near Me', icon: 'map-pin' },
] as const;

const WHERE = { all: ' in the kingdom', online: ' online now', nearby: ' near you' };

const online = (people: readonly ListedPerson[]) => people.filter((person) => isOnline(person)).length;

/** "100+" while there may be others. */
const countOf = (count: number, { isWhole }: Directory) => `${count}${isWhole || !count ? '' : '+'}`;

function summaryOf(directory: Directory) {
  const { mode, people } = directory;
  const on = online(people);
  const count = `${countOf(people.length, directory)} Raroz${people.length === 1 ? '' : 's'}${WHERE[mode]}`;
  return mode !== 'online' && on > 0 ? `${count} · ${countOf(on, directory)} online` : count;
}

/** Everybody who lets themselves be found. */
export default function DiscoverPeopleScreen({ nearKm, onClose }: DoorProps<'directory'>) {
  const roles = useRoles();
  const directory = useDirectory(nearKm);
  const { mode, ages, description, setDescription, people, shown, suggested, userId } = directory;
  const [isOpen, setOpen] = useState(false);

  const active = [
    ...(isAnyAge(ages)
      ? []
      : [{ label: `${ages[0]}–${ages[1]} yrs`, onRemove: () => directory.setAges(ANY_AGE) }]),
    ...chosenOf(DIRECTORY_TRAITS, description).map(({ trait, label }) => ({
      label,
      onRemove: () => setDescription({ ...description, [trait]: null }),
    })),
  ];
  const isDescribed = active.length > 0;
  // Nobody can be counted before they could be read.
  const isKnown =
    people.length > 0 || (directory.isRead && !directory.obstacle && directory.state !== 'error');

  return (
    <FinderPage
      title="Find Ravazu"
      caption="Discover people on Dav Orozo"
      end={
        isKnown && (
          <View role="img" aria-label={`${countOf(online(shown), directory)} online`} style={styles.online}>
            <StatusDot />
            <Text variant="row" color={roles.ink(roles.success)}>
              {countOf(online(shown), directory)}
            </Text>
          </View>
        )
      }
      head={(isBeside) => (
        <>
          <SearchField
            placeholder="Search by username..."
            value={directory.text}
            onChangeText={directory.setText}
          />
          <View style={styles.pills}>
            <ChipRow<PeopleMode>
              label="Who to show"
              options={PEOPLE_MODES}
              value={mode}
              onChange={directory.setMode}
              bleed={GUTTER}
            />
            <FilterPills
              opener={
                isBeside
                  ? null
                  : {
                      label: `Describe${isDescribed ? ' ✦' : ''}`,
                      isOpen,
                      onPress: () => setOpen(!isOpen),
                    }
              }
              active={active}
            />
          </View>
          {mode === 'nearby' && !directory.obstacle && (
            <SliderField
              label="Search radius"
              min={5}
              max={150}
              step={5}
              unit=" km"
              value={directory.radius}
              onRest={directory.setRadius}
            />
          )}
        </>
      )}
      filters={(isBeside) => (
        <DescribePanel directory={directory} isDescribed={isDescribed} isBeside={isBeside} />
      )}
      areFiltersOpen={isOpen}
      summary={
        <>
          {userId && suggested.length > 0 && <SuggestedRail people={suggested} userId={userId} />}
          {directory.state === 'error' && shown.length > 0 && (
            <InlineError title="Could not load Ravazu" onRetry={directory.reload} />
          )}
          {people.length > 0 && (
            <Text variant="over" role="heading">
              {summaryOf(directory)}
            </Text>
          )}
        </>
      }
      people={shown}
      renderPerson={(person) => <ListedRow person={person} />}
      empty={<Nobody directory={directory} />}
      onMore={directory.more}
      refresh={directory.refresh}
      onClose={onClose}
    />
  );
}

function ListedRow({ person }: { person: ListedPerson }) {
  const roles = useRoles();
  const rank = getRank(person.vibe_score);
  const away = typeof person.distance_km === 'number' && awayText(person.distance_km);
  const score = grouped(wholeScore(person.vibe_score));
  return (
    <FoundRow
      person={person}
      says={[rank.name, away, `${score} vibes`].filter(Boolean).join(', ')}
      side={
        <View style={styles.score}>
          <Text variant="row" style={styles.figure}>
            {score}
          </Text>
          <Text variant="over">vibes</Text>
        </View>
      }
    >
      <View style={styles.rank}>
        <Text variant="small" color={roles.ink(rank.color)}>
          {rank.name}
        </Text>
        {away && (
          <>
            <Icon name="map-pin" size={12} color="muted" />
            <Text variant="small">{away}</Text>
          </>
        )}
      </View>
      {!!person.bio && (
        <Text variant="caption" numberOfLines={1}>
          {person.bio}
        </Text>
      )}
    </FoundRow>
  );
}

/** Why no one stands there, and what helps. */
function Nobody({ directory }: { directory: Directory }) {
  const { state, isLoading, isRead, obstacle, mode, setMode, name, reload } = directory;
  if (!obstacle && state === 'error')
    return (
      <ErrorState
        title="Could not load Ravazu"
        message="Check your connection and try again."
        retryLabel="Try Again"
        onRetry={reload}
      />
    );
  if (!isRead || (isLoading && !obstacle))
    return (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        <SkeletonRows count={7} avatar={52} />
      </View>
    );
  if (obstacle === 'guest')
    return (
      <MembersOnly
        icon="map-pin"
        title="Who is near you?"
        message="Members see who is around. Sign in to find them."
      />
    );
  if (obstacle === 'nowhere')
    return (
      <EmptyState
        icon="map-pin"
        title="Where are you?"
        message="People nearby can only be found with your position. Allow it for Dav Orozo in your settings and try again."
        action={{ label: 'Try again', onPress: reload }}
      />
    );
  if (obstacle === 'enough')
    return (
      <EmptyState
        icon="map-pin"
        title="Those were enough places today"
        message="So that nobody can be followed, people are found around ten places a day, by new members around three. Tomorrow there are new ones."
      />
    );
  if (name)
    return (
      <EmptyState
        icon="users"
        title="No Ravazu found"
        message={`No Ravazu matching "${name}"${mode === 'all' ? '' : WHERE[mode]}`}
        action={mode === 'all' ? undefined : { label: 'Search all Ravazu', onPress: () => setMode('all') }}
      />
    );
  const why =
    mode === 'nearby'
      ? 'No one nearby yet — try a wider radius or check back later.'
      : mode === 'online'
        ? 'No one is online right now — check back later.'
        : 'No Ravazu found — pull down to refresh.';
  return <EmptyState icon="users" title="No Ravazu found" message={why} />;
}

const styles = StyleSheet.create({
  online: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    // It ends at the page's edge.
    marginRight: 12,
  },
  pills: { gap: SPACING.sm },
  score: { alignItems: 'flex-end' },
  rank: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
  figure: { fontWeight: '900', fontVariant: ['tabular-nums'] },
  loading: { paddingTop: SPACING.sm },
});
