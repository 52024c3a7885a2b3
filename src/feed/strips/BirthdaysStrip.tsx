import { StyleSheet, View } from 'react-native';
import { openProfile } from '../../shell/screens';
import type { FeedSlotProps } from '../../shell/slots';
import { ROW_GAP, SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { FeedPeopleData } from '../feedPeople';
import { FeedRail } from './FeedRail';
import { StripHeader } from './StripHeader';

/** Shows friends whose birthday is today. */
export default function BirthdaysStrip({
  section,
  people,
}: {
  section: FeedSlotProps;
  people: FeedPeopleData | null;
}) {
  if (!people?.birthdays.length || !section.userId) return null;
  return (
    <View style={styles.strip}>
      <StripHeader title="🎂 CELEBRATING TODAY" />
      <FeedRail label="Celebrating today">
        {people.birthdays.map((person) => (
          <PressableScale
            key={person.id}
            accessibilityLabel={`Open @${person.username}`}
            onPress={() => void openProfile(person.id, person)}
            style={styles.person}
          >
            <Avatar name={person.username} url={person.avatar_url} size={44} ring />
            <Text variant="small" color="text" center numberOfLines={1} style={styles.name}>
              @{person.username}
            </Text>
          </PressableScale>
        ))}
      </FeedRail>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { gap: ROW_GAP },
  person: { width: 76, alignItems: 'center', gap: SPACING.xs },
  name: { maxWidth: '100%' },
});
