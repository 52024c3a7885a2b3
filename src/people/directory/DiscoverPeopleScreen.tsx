import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isOnline } from '../../data/people/isOnline';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, SPACING, useColors } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { InlineError } from '../../ui/InlineError';
import { SearchField } from '../../ui/SearchField';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { FilterPills } from '../search/FilterPills';
import { PeopleSearchPage } from '../search/PeopleSearchPage';
import { selectedTraitLabels } from '../search/personTraits';
import { SliderField } from '../search/SliderField';
import { DirectoryRow } from './DirectoryRow';
import { DIRECTORY_TRAITS } from './directoryTraits';
import { EmptyDirectory } from './EmptyDirectory';
import { SuggestedPeopleRail } from './SuggestedPeopleRail';
import { TraitFilterPanel } from './TraitFilterPanel';
import {
  type DirectoryPerson,
  type PeopleDirectory,
  type PeopleMode,
  usePeopleDirectory,
} from './usePeopleDirectory';

const PEOPLE_MODES = [
  { key: 'all', label: 'All Ravazu', icon: 'users' },
  { key: 'online', label: 'Online Now', icon: 'zap' },
  { key: 'nearby', label: 'Near Me', icon: 'map-pin' },
] as const;

const MODE_TEXTS = { all: ' in the kingdom', online: ' online now', nearby: ' near you' };

const useOnlineCount = (people: readonly DirectoryPerson[]) =>
  useNow((now) => people.filter((person) => isOnline(person, now)).length);

/** Returns "100+" while more pages are available. */
const peopleCountText = (count: number, { isComplete }: PeopleDirectory) =>
  `${count}${isComplete || !count ? '' : '+'}`;

function summaryText(directory: PeopleDirectory, onlineCount: number) {
  const { mode, people } = directory;
  const count = `${peopleCountText(people.length, directory)} Raroz${people.length === 1 ? '' : 's'}${MODE_TEXTS[mode]}`;
  return mode !== 'online' && onlineCount > 0
    ? `${count} · ${peopleCountText(onlineCount, directory)} online`
    : count;
}

export default function DiscoverPeopleScreen({ nearKm, name, onClose }: ScreenProps<'directory'>) {
  const colors = useColors();
  const directory = usePeopleDirectory(nearKm, name);
  const { mode, ages, description, setDescription, people, matchingPeople, suggested, userId } = directory;
  const [isOpen, setOpen] = useState(false);
  const onlineCount = useOnlineCount(matchingPeople);
  const totalOnlineCount = useOnlineCount(people);

  const active = [
    ...(ages ? [{ label: `${ages[0]}–${ages[1]} yrs`, onRemove: () => directory.setAges(null) }] : []),
    ...selectedTraitLabels(DIRECTORY_TRAITS, description).map(({ trait, label }) => ({
      label,
      onRemove: () => setDescription({ ...description, [trait]: null }),
    })),
  ];
  const isDescribed = active.length > 0;
  // Without results, suggestions would push the message and "Clear All" off the screen.
  const hasNoMatch = isDescribed && matchingPeople.length === 0;
  // Don't show a count before the list is loaded.
  const isKnown =
    people.length > 0 || (directory.isRead && !directory.obstacle && directory.state !== 'error');

  return (
    <PeopleSearchPage
      title="Find Ravazu"
      caption="Discover people on Dav Orozo"
      end={
        isKnown && (
          <View
            role="img"
            aria-label={`${peopleCountText(onlineCount, directory)} online`}
            style={styles.online}
          >
            <StatusDot />
            <Text variant="row" color={colors.ink(colors.success)}>
              {peopleCountText(onlineCount, directory)}
            </Text>
          </View>
        )
      }
      head={(isTwoPane) => (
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
                isTwoPane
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
              onSlideEnd={directory.setRadius}
            />
          )}
        </>
      )}
      filters={(isTwoPane) => <TraitFilterPanel directory={directory} isTwoPane={isTwoPane} />}
      areFiltersOpen={isOpen}
      summary={
        <>
          {userId && suggested.length > 0 && !hasNoMatch && (
            <SuggestedPeopleRail people={suggested} userId={userId} />
          )}
          {directory.state === 'error' && matchingPeople.length > 0 && (
            <InlineError title="Could not load Ravazu" onRetry={directory.reload} />
          )}
          {people.length > 0 && (
            <Text variant="over" role="heading">
              {summaryText(directory, totalOnlineCount)}
            </Text>
          )}
        </>
      }
      people={matchingPeople}
      renderPerson={(person) => <DirectoryRow person={person} />}
      empty={<EmptyDirectory directory={directory} where={MODE_TEXTS[mode]} />}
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
    // Aligns the count with the right edge of the page.
    marginRight: 12,
  },
  pills: { gap: SPACING.sm },
});
