import { HostActivity } from '../../data/events/hostActivity';
import { useRead } from '../../data/kit/useRead';
import { openScreen } from '../../shell/screens';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { TopLineRow } from './TopLineRow';

/** Shows new activity on the user's own events above the list "Mine". */
export default function HostActivityLine() {
  const colors = useColors();
  const newActivity = useRead('new activity', HostActivity.readNew);
  return (
    <TopLineRow
      color={colors.primary}
      icon="activity"
      text={<Text variant="label">Activity Center</Text>}
      caption={newActivity.value || undefined}
      press={{
        label: ['Activity Center', newActivity.value].filter(Boolean).join(', '),
        onPress: () => void openScreen('activityCenter', {}),
      }}
    />
  );
}
