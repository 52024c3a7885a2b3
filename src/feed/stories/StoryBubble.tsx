import { Avatar } from '../../ui/Avatar';
import { Bubble } from '../../ui/story/Bubble';
import type { StoryRing } from './stories';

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
