import { StyleSheet, View } from 'react-native';
import { placeAndCity } from '../../eventkit/eventText';
import { FaceDoor } from '../../eventkit/FaceDoor';
import type { FeedSection } from '../../shell/slots';
import { RADIUS, SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PersonRow } from '../../ui/PersonRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { FeedPeople, PersonOut } from '../people';

type CrewOutProps = FeedPeople['out'] & Pick<FeedSection, 'onOpenEventById'>;

/** Who is out, and where; a tap opens that event, one on the face the person. */
export function CrewOut({ count, people, onOpenEventById }: CrewOutProps) {
  return (
    <View style={styles.part}>
      <Text variant="row" style={styles.title}>
        {count === 1 ? `${people[0].username} is out right now` : `${count} of your crew are out right now`}
      </Text>
      {people.map((person) => (
        <OutRow key={person.id} person={person} onOpenEventById={onOpenEventById} />
      ))}
    </View>
  );
}

function OutRow({ person, onOpenEventById }: { person: PersonOut } & Pick<CrewOutProps, 'onOpenEventById'>) {
  const { username, avatar_url, event } = person;
  const place = event && (placeAndCity(event) || event.title);
  const where = place ? `at ${place}` : 'out now';
  const row = (
    <PersonRow
      avatar={{ name: username, url: avatar_url }}
      title={username}
      caption={where}
      end={event && <Icon name="chevron-right" size={17} color="muted" />}
    />
  );
  if (!event) return row;
  return (
    <View>
      <PressableScale
        accessibilityLabel={`${username}, ${where}`}
        scaleTo={0.98}
        onPress={() => onOpenEventById(event.id)}
        style={styles.row}
      >
        {row}
      </PressableScale>
      <FaceDoor person={person} size={36} at={{ top: '50%', left: 18 }} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { borderRadius: RADIUS.input },
  part: { paddingHorizontal: SPACING.md, paddingTop: SPACING.md, paddingBottom: SPACING.xs },
  title: { fontWeight: '800', paddingBottom: SPACING.xs },
});
