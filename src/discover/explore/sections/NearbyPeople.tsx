import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { isOnline } from '../../../data/people/isOnline';
import { personDistanceText } from '../../../data/ranking/discoveryManager';
import { openProfile, openScreen } from '../../../shell/screens';
import { GUTTER, SPACING } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { PressableScale } from '../../../ui/PressableScale';
import { Rail } from '../../../ui/Rail';
import { Text } from '../../../ui/Text';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { EXPLORE_AVATAR_PALETTE } from '../moods';
import { NEARBY_PEOPLE_KM, pickNearbyPeople, useNearbyPeople } from '../useNearbyPeople';

export function NearbyPeople() {
  const { userId, place } = useExploreContext();
  const nearbyPeople = useNearbyPeople();
  const now = useMinute();
  const people = nearbyPeople ? pickNearbyPeople(nearbyPeople.people, nearbyPeople.followedIds, now) : [];
  // Reserve the height while loading, so that sections below don't move up and load too early.
  if (nearbyPeople === undefined && userId && place) return <View style={styles.room} />;
  if (!people.length) return null;
  const all = { label: 'Find Them', onPress: () => openScreen('directory', { nearKm: NEARBY_PEOPLE_KM }) };
  return (
    <ExploreBlock title="Ravazu Near You" action={all}>
      <Rail label="Ravazu near you" bleed={GUTTER}>
        {people.map((person) => (
          <PressableScale
            key={person.id}
            accessibilityLabel={`Open @${person.username}, ${personDistanceText(person.distance_km)} away`}
            onPress={() => openProfile(person.id, person)}
            style={styles.person}
          >
            <Avatar
              name={person.username}
              url={person.avatar_url}
              size={54}
              palette={EXPLORE_AVATAR_PALETTE}
              ring
              online={isOnline(person, now)}
            />
            <Text variant="small" color="text" numberOfLines={1} style={styles.name}>
              @{person.username}
            </Text>
            <Text variant="small" numberOfLines={1}>
              {personDistanceText(person.distance_km)}
            </Text>
          </PressableScale>
        ))}
      </Rail>
    </ExploreBlock>
  );
}

const styles = StyleSheet.create({
  room: { height: 168 },
  person: { width: 92, alignItems: 'center', gap: 2 },
  name: { maxWidth: '100%', marginTop: SPACING.xs },
});
