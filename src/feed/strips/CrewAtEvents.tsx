import { StyleSheet, View } from 'react-native';
import { venueAndCityOf } from '../../eventkit/eventText';
import { ProfilePictureLink } from '../../eventkit/ProfilePictureLink';
import type { FeedSlotProps } from '../../shell/slots';
import { RADIUS, SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PersonRow } from '../../ui/PersonRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { FeedPeopleData, PersonAtEvent } from '../feedPeople';

type CrewAtEventsProps = FeedPeopleData['out'] & Pick<FeedSlotProps, 'onOpenEventById'>;

/**
 * Shows followed people who are at an event. A tap on the row opens the event, a tap on the picture opens the
 * profile.
 */
export function CrewAtEvents({ count, people, onOpenEventById }: CrewAtEventsProps) {
  return (
    <View style={styles.part}>
      <Text variant="row" style={styles.title}>
        {count === 1 ? `${people[0].username} is out right now` : `${count} of your crew are out right now`}
      </Text>
      {people.map((person) => (
        <PersonAtEventRow key={person.id} person={person} onOpenEventById={onOpenEventById} />
      ))}
    </View>
  );
}

function PersonAtEventRow({
  person,
  onOpenEventById,
}: { person: PersonAtEvent } & Pick<CrewAtEventsProps, 'onOpenEventById'>) {
  const { username, avatar_url, event } = person;
  const location = event && (venueAndCityOf(event) || event.title);
  const locationText = location ? `at ${location}` : 'out now';
  const row = (
    <PersonRow
      avatar={{ name: username, url: avatar_url }}
      title={username}
      caption={locationText}
      end={event && <Icon name="chevron-right" size={17} color="muted" />}
    />
  );
  if (!event) return row;
  return (
    <View>
      <PressableScale
        accessibilityLabel={`${username}, ${locationText}`}
        scaleTo={0.98}
        onPress={() => onOpenEventById(event.id)}
        style={styles.row}
      >
        {row}
      </PressableScale>
      <ProfilePictureLink person={person} size={36} position={{ top: '50%', left: 18 }} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { borderRadius: RADIUS.input },
  part: { paddingHorizontal: SPACING.md, paddingTop: SPACING.md, paddingBottom: SPACING.xs },
  title: { fontWeight: '800', paddingBottom: SPACING.xs },
});
