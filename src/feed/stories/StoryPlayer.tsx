import { useSyncExternalStore } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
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
  const [isResharing, startResharing, endResharing] = useBusy();
  const [isAsking, startAsking, endAsking] = useBusy();

  const reshare = async () => {
    if (!userId || !story || !startResharing()) return;
    await reshareStory(userId, story, person.username, hides);
    endResharing();
  };

  const askAbout = async ({ id, user_id }: Story) => {
    if (!startAsking()) return;
    const isMine = user_id === userId;
    await openWrittenMenu({ kind: 'story', id, userId, isMine, onGone: () => walk.drop(id) });
    endAsking();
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
