import { View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import type { CrossedPathEntry } from '../../data/events/door/checkInManager';
import { sendSparks } from '../../data/people/pathMap';
import { openProfile } from '../../shell/doors';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';

const SPARKED = 3;

interface Props {
  userId: string;
  crossings: readonly CrossedPathEntry[];
  onClose: () => void;
}

/** A place that the viewer comes by more than once, and a word to the people they meet most. */
export function IntersectionSheet({ userId, crossings, onClose }: Props) {
  const [isSending, startSending] = useBusy();
  const people = crossings.slice(0, SPARKED);

  const handleSpark = async () => {
    if (!people.length) {
      tell('No vibers to spark at this intersection.');
      return onClose();
    }
    if (!startSending()) return;
    const sent = await sendSparks(
      userId,
      people.map(({ id }) => id),
    );
    if (sent === undefined) tell('Could not send Spark. Try again.', 'error');
    else if (sent) tell('Spark sent to Ravazu you crossed paths with!', 'success');
    else tell('The same people get one Spark a day. Try again tomorrow.');
    onClose();
  };

  return (
    <Sheet
      title="Intersection Point"
      footer={<Button label="Send a Spark" icon="zap" busy={isSending} onPress={handleSpark} />}
      onClose={onClose}
    >
      <View style={{ gap: SPACING.md }}>
        <Text color="muted">Your path has crossed this point more than once.</Text>
        {people.length > 0 && (
          <View>
            <Text variant="row">Ravazu you may have crossed here:</Text>
            {people.map((person) => (
              <PersonRow
                key={person.id}
                avatar={{ name: person.username, url: person.avatar_url }}
                title={person.username ? `@${person.username}` : 'Anonymous Raroz'}
                accessibilityHint="Opens their profile"
                onPress={() => openProfile(person.id, person)}
              />
            ))}
          </View>
        )}
      </View>
    </Sheet>
  );
}
