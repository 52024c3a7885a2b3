import { StyleSheet, View } from 'react-native';
import type { FeedSection } from '../../shell/slots';
import { alpha, useRoles } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import type { FeedPeople } from '../people';
import { CrewOut } from './CrewOut';
import { FriendActivity } from './FriendActivity';
import { MutualsOnline } from './MutualsOnline';

/** What the viewer's people do at this moment: who is online, who is out, what friends are up to. */
export default function CrewNow({ section, people }: { section: FeedSection; people: FeedPeople | null }) {
  const roles = useRoles();
  if (!people || !section.userId) return null;
  const { online, out, activity, unread } = people;
  const parts = [
    online.count > 0 && <MutualsOnline key="online" {...online} />,
    out.count > 0 && <CrewOut key="out" {...out} onOpenEventById={section.onOpenEventById} />,
    activity.length > 0 && (
      <FriendActivity key="activity" deeds={activity} unread={unread} section={section} />
    ),
  ].filter(Boolean);
  if (!parts.length) return null;
  return (
    <GlassView tint={roles.success} style={{ borderColor: alpha(roles.success, 0.38) }}>
      {parts.map((part, at) => (
        <View key={at} style={at > 0 && [styles.parted, { borderTopColor: roles.line }]}>
          {part}
        </View>
      ))}
    </GlassView>
  );
}

const styles = StyleSheet.create({ parted: { borderTopWidth: 1 } });
