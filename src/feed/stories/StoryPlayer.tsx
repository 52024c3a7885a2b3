import { useState, useSyncExternalStore } from 'react';
import { openWrittenMenu } from '../../eventkit/writtenMenu';
import { type DoorProps, openDoors } from '../../shell/doors';
import { useHides } from '../../shell/identity/useHides';
import { StoryFrame } from '../../ui/story/StoryFrame';
import { reshareStory } from './postStory';
import { StoryHeader } from './StoryHeader';
import type { Story } from './stories';
import { useStoryWalk } from './useStoryWalk';

const LASTS_MS = 5000;

const isNewest = () => openDoors.get().at(-1)?.name === 'stories';

/** One story at a time, with its way on and back. */
export function StoryPlayer(given: DoorProps<'stories'>) {
  const { onClose } = given;
  // Their profile may lie over it.
  const isOnTop = useSyncExternalStore(openDoors.watch, isNewest, isNewest);
  const hides = useHides();
  const { userId, person, story, stories, index, isUnread, ...walk } = useStoryWalk(given);
  const [isResharing, setResharing] = useState(false);
  const [isAsking, setAsking] = useState(false);

  const reshare = async () => {
    if (!userId || !story || isResharing) return;
    setResharing(true);
    await reshareStory(userId, story, person.username, hides);
    setResharing(false);
  };

  const askAbout = async ({ id, user_id }: Story) => {
    setAsking(true);
    const isMine = user_id === userId;
    await openWrittenMenu({ kind: 'story', id, userId, isMine, onGone: () => walk.drop(id) });
    setAsking(false);
  };

  if (!person) return null;
  return (
    <StoryFrame
      label={`Stories by ${person.username}`}
      what="story"
      story={story}
      index={index}
      count={stories.length}
      spoken={`Story ${index + 1} of ${stories.length} by ${person.username}`}
      lastsMs={LASTS_MS}
      runs={isOnTop && !isResharing && !isAsking}
      onNext={walk.next}
      onPrevious={walk.previous}
      onClose={onClose}
      onRetry={isUnread ? walk.retry : undefined}
      header={
        <StoryHeader
          person={person}
          story={story}
          isResharing={isResharing}
          onReshare={userId && userId !== person.id && story ? () => void reshare() : undefined}
          onMenu={story && (() => void askAbout(story))}
          onClose={onClose}
        />
      }
    />
  );
}
