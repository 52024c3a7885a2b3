import { View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import type { CrossedPathEntry } from '../../data/events/door/checkInManager';
import { sendSparks } from '../../data/people/pathMap';
import { openProfile } from '../../shell/screens';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';

const MAX_SPARK_RECIPIENTS = 3;

interface Props {
  userId: string;
  crossings: readonly CrossedPathEntry[];
  onClose: () => void;
}

/** Explains a point where the user's path crosses itself; sends a spark to the people they meet most. */
export function IntersectionSheet({ userId, crossings, onClose }: Props) {
  const [isSending, startSending] = useBusy();
  const people = crossings.slice(0, MAX_SPARK_RECIPIENTS);

  const handleSpark = async () => {
    if (!people.length) {
      showToast('No vibers to spark at this intersection.');
      return onClose();
    }
    if (!startSending()) return;
    const sentCount = await sendSparks(
      userId,
      people.map(({ id }) => id),
    );
    if (sentCount === undefined) showToast('Could not send Spark. Try again.', 'error');
    else if (sentCount) showToast('Spark sent to Ravazu you crossed paths with!', 'success');
    else showToast('The same people get one Spark a day. Try again tomorrow.');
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
