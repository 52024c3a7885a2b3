import { StyleSheet, View } from 'react-native';
import type { FeedSlotProps } from '../../shell/slots';
import { alpha, useColors } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import type { FeedPeopleData } from '../feedPeople';
import { CrewAtEvents } from './CrewAtEvents';
import { FriendActivity } from './FriendActivity';
import { MutualsOnline } from './MutualsOnline';

/** Shows which friends are online or at an event, and their latest activity. */
export default function CrewNowStrip({
  section,
  people,
}: {
  section: FeedSlotProps;
  people: FeedPeopleData | null;
}) {
  const colors = useColors();
  if (!people || !section.userId) return null;
  const { online, out: atEvents, activity, unread } = people;
  const parts = [
    online.count > 0 && <MutualsOnline key="online" {...online} />,
    atEvents.count > 0 && <CrewAtEvents key="out" {...atEvents} onOpenEventById={section.onOpenEventById} />,
    activity.length > 0 && (
      <FriendActivity key="activity" activities={activity} unread={unread} section={section} />
    ),
  ].filter(Boolean);
  if (!parts.length) return null;
  return (
    <GlassView tint={colors.success} style={{ borderColor: alpha(colors.success, 0.38) }}>
      {parts.map((part, index) => (
        <View key={index} style={index > 0 && [styles.parted, { borderTopColor: colors.line }]}>
          {part}
        </View>
      ))}
    </GlassView>
  );
}

const styles = StyleSheet.create({ parted: { borderTopWidth: 1 } });
