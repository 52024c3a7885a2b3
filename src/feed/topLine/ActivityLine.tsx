import { HostActivity } from '../../data/events/hostActivity';
import { useRead } from '../../data/kit/useRead';
import { openDoor } from '../../shell/doors';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { TopLineRow } from './TopLineRow';

/** Above the own events: what people did there. */
export default function ActivityLine() {
  const roles = useRoles();
  const fresh = useRead('new activity', HostActivity.readNew);
  return (
    <TopLineRow
      color={roles.primary}
      icon="activity"
      text={<Text variant="label">Activity Center</Text>}
      below={fresh.value || undefined}
      press={{
        label: ['Activity Center', fresh.value].filter(Boolean).join(', '),
        onPress: () => void openDoor('activityCenter', {}),
      }}
    />
  );
}
