import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { StoryRing } from './stories';

interface BubbleProps {
  label: string;
  name: string;
  color: string;
  onPress?: () => void;
  children: ReactNode;
}

/** A round picture with a name under it. */
export function Bubble({ label, name, color, onPress, children }: BubbleProps) {
  return (
    <PressableScale accessibilityLabel={label} disabled={!onPress} onPress={onPress} style={styles.bubble}>
      {children}
      <Text variant="small" color={color} numberOfLines={1} style={styles.name}>
        {name}
      </Text>
    </PressableScale>
  );
}

/** Somebody who has told a story today. */
export function StoryBubble({ story, onPress }: { story: StoryRing; onPress: () => void }) {
  const { username, avatar_url } = story;
  const seen = !story.unseen;
  return (
    <Bubble
      label={`Story by ${username}${seen ? ', seen' : ''}`}
      name={username}
      color={seen ? 'muted' : 'text'}
      onPress={onPress}
    >
      <Avatar name={username} url={avatar_url} size={54} ring={seen ? 'seen' : true} />
    </Bubble>
  );
}

const styles = StyleSheet.create({
  bubble: { width: 62, alignItems: 'center', gap: 4 },
  name: { maxWidth: 72, marginHorizontal: -5 },
});
