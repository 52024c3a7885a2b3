import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isOnline } from '../../data/people/isOnline';
import type { DoorProps } from '../../shell/doors';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { InlineError } from '../../ui/InlineError';
import { SearchField } from '../../ui/SearchField';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { chosenOf } from '../finding/describe';
import { FilterPills } from '../finding/FilterPills';
import { FinderPage } from '../finding/FinderPage';
import { SliderField } from '../finding/SliderField';
import { DescribePanel } from './DescribePanel';
import { ListedRow } from './ListedRow';
import { Nobody } from './Nobody';
import { SuggestedRail } from './SuggestedRail';
import { ANY_AGE, DIRECTORY_TRAITS, isAnyAge } from './traits';
import { type Directory, type ListedPerson, type PeopleMode, useDirectory } from './useDirectory';

const PEOPLE_MODES = [
  { key: 'all', label: 'All Ravazu', icon: 'users' },
  { key: 'online', label: 'Online Now', icon: 'zap' },
  { key: 'nearby', label: 'Near Me', icon: 'map-pin' },
] as const;

const WHERE = { all: ' in the kingdom', online: ' online now', nearby: ' near you' };

const useOnline = (people: readonly ListedPerson[]) =>
  useNow((now) => people.filter((person) => isOnline(person, now)).length);

/** "100+" while there may be others. */
const countOf = (count: number, { isWhole }: Directory) => `${count}${isWhole || !count ? '' : '+'}`;

function summaryOf(directory: Directory, on: number) {
  const { mode, people } = directory;
  const count = `${countOf(people.length, directory)} Raroz${people.length === 1 ? '' : 's'}${WHERE[mode]}`;
  return mode !== 'online' && on > 0 ? `${count} · ${countOf(on, directory)} online` : count;
}

/** Everybody who lets themselves be found. */
export default function DiscoverPeopleScreen({ nearKm, name, onClose }: DoorProps<'directory'>) {
  const roles = useRoles();
  const directory = useDirectory(nearKm, name);
  const { mode, ages, description, setDescription, people, shown, suggested, userId } = directory;
  const [isOpen, setOpen] = useState(false);
  const on = useOnline(shown);
  const onOfAll = useOnline(people);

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
          <View role="img" aria-label={`${countOf(on, directory)} online`} style={styles.online}>
            <StatusDot />
            <Text variant="row" color={roles.ink(roles.success)}>
              {countOf(on, directory)}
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
              {summaryOf(directory, onOfAll)}
            </Text>
          )}
        </>
      }
      people={shown}
      renderPerson={(person) => <ListedRow person={person} />}
      empty={<Nobody directory={directory} where={WHERE[mode]} />}
      onMore={directory.more}
      refresh={directory.refresh}
      onClose={onClose}
    />
  );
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
});
