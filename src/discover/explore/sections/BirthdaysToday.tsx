import { StyleSheet, View } from 'react-native';
import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { useRead } from '../../../data/kit/useRead';
import { UserManager } from '../../../data/people/userManager';
import { openProfile } from '../../../shell/screens';
import { GUTTER, SPACING, useColors } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { PressableScale } from '../../../ui/PressableScale';
import { Rail } from '../../../ui/Rail';
import { Text } from '../../../ui/Text';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';

const MAX_FOLLOWED = 500;

async function fetchBirthdays(userId: string) {
  const followed = await UserManager.getFollowedIds(userId);
  if (!followed.length) return [];
  return callRead('fetchBirthdays', () =>
    backendClient.rpc('birthdays_on', {
      p_user_ids: followed.slice(0, MAX_FOLLOWED),
      p_limit: MAX_FOLLOWED,
    }),
  );
}

/** People the viewer follows who have their birthday today. */
export function BirthdaysToday() {
  const { userId, refreshKey } = useExploreContext();
  const colors = useColors();
  const { value = [] } = useRead(
    `${userId}`,
    async () => (userId ? fetchBirthdays(userId) : []),
    String(refreshKey),
  );
  if (!value.length) return null;
  return (
    <ExploreBlock title="🎂 Birthdays today">
      <Rail label="Birthdays today" bleed={GUTTER}>
        {value.map((person) => (
          <PressableScale
            key={person.id}
            accessibilityLabel={`Open @${person.username || 'raroz'}, birthday today`}
            onPress={() => openProfile(person.id, person)}
            style={styles.person}
          >
            <View>
              <Avatar name={person.username} url={person.avatar_url} size={64} ring={colors.warning} />
              <Text style={styles.cake}>🎂</Text>
            </View>
            <Text variant="small" color="text" numberOfLines={1} style={styles.name}>
              @{person.username || 'raroz'}
            </Text>
            <Text variant="small" color="primaryInk">
              Wish them 🎉
            </Text>
          </PressableScale>
        ))}
      </Rail>
    </ExploreBlock>
  );
}

const styles = StyleSheet.create({
  person: { width: 92, alignItems: 'center', gap: 2 },
  cake: { position: 'absolute', top: -4, right: -4 },
  name: { maxWidth: '100%', marginTop: SPACING.xs },
});
