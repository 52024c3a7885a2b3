import { useSyncExternalStore } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { openContentMenu } from '../../eventkit/contentMenu';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { type ScreenProps, screenStack } from '../../shell/screens';
import { TimedStory } from '../../ui/story/TimedStory';
import { reshareStory } from './postStory';
import { StoryHeader } from './StoryHeader';
import type { Story } from './stories';
import { useStoryNavigation } from './useStoryNavigation';

const STORY_DURATION_MS = 5000;

const isTopScreen = () => screenStack.get().at(-1)?.name === 'stories';

/** Plays one story at a time, with controls for the next and previous one. */
export function StoryPlayer(params: ScreenProps<'stories'>) {
  const { onClose } = params;
  // Pause while another screen, such as the author's profile, is open.
  const isTopmost = useSyncExternalStore(screenStack.watch, isTopScreen, isTopScreen);
  const isHidden = useIsHidden();
  const { userId, person, story, stories, index, isUnread, ...navigation } = useStoryNavigation(params);
  const [isResharing, startResharing, endResharing] = useBusy();
  const [isMenuOpen, markMenuOpen, markMenuClosed] = useBusy();

  const reshare = async () => {
    if (!userId || !story || !startResharing()) return;
    await reshareStory(userId, story, person.username, isHidden);
    endResharing();
  };

  const openMenu = async ({ id, user_id }: Story) => {
    if (!markMenuOpen()) return;
    const isMine = user_id === userId;
    await openContentMenu({ kind: 'story', id, userId, isMine, onRemoved: () => navigation.removeStory(id) });
    markMenuClosed();
  };

  if (!person) return null;
  return (
    <TimedStory
      label={`Stories by ${person.username}`}
      itemName="story"
      story={story}
      index={index}
      count={stories.length}
      announcement={`Story ${index + 1} of ${stories.length} by ${person.username}`}
      photoDurationMs={STORY_DURATION_MS}
      canRun={isTopmost && !isResharing && !isMenuOpen}
      onNext={navigation.next}
      onPrevious={navigation.previous}
      onClose={onClose}
      onRetry={isUnread ? navigation.retry : undefined}
      header={
        <StoryHeader
          person={person}
          story={story}
          isResharing={isResharing}
          onReshare={userId && userId !== person.id && story ? () => void reshare() : undefined}
          onMenu={story && (() => void openMenu(story))}
          onClose={onClose}
        />
      }
    />
  );
}
