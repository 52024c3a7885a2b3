import { Avatar } from '../../ui/Avatar';
import { LabeledCircle } from '../../ui/story/LabeledCircle';
import type { StoryRing } from './stories';

/** Shows a person with stories. A tap opens them. */
export function StoryBubble({ story, onPress }: { story: StoryRing; onPress: () => void }) {
  const { username, avatar_url } = story;
  const isViewed = !story.unseen;
  return (
    <LabeledCircle
      label={`Story by ${username}${isViewed ? ', seen' : ''}`}
      name={username}
      color={isViewed ? 'muted' : 'text'}
      onPress={onPress}
    >
      <Avatar name={username} url={avatar_url} size={54} ring={isViewed ? 'seen' : true} />
    </LabeledCircle>
  );
}
