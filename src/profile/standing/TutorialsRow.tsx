import { openDoor } from '../../shell/doors';
import { useTutorial } from '../../shell/tutorials/TutorialProvider';
import { useRoles } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { Text } from '../../ui/Text';

const WANTED = 3;

/** The way to the tutorials, and how many are still to come. */
export default function TutorialsRow() {
  const roles = useRoles();
  const { completed, isReady } = useTutorial();
  const isDone = completed.length >= WANTED;
  return (
    <ListRow
      icon="book-open"
      title="Tutorials"
      caption={
        isDone
          ? 'All done! Tap to review how Dav Orozo works.'
          : `${completed.length}/${WANTED} completed — finish to unlock your first badge.`
      }
      end={
        isReady &&
        !isDone && (
          <Text variant="over" color={roles.ink(roles.danger)}>
            NEW
          </Text>
        )
      }
      onPress={() => openDoor('tutorials', {})}
    />
  );
}
