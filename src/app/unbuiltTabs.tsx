import { useEffect } from 'react';
import { openDoor } from '../shell/doors';
import type { TabProps } from '../shell/tabs';
import { UnbuiltTab } from '../shell/UnbuiltTab';

export function ExploreTab(_: TabProps['explore']) {
  return (
    <UnbuiltTab
      title="Explore"
      line="Find your kind of night without knowing its name."
      holds={[
        { icon: 'smile', text: 'Events by mood, sport and category' },
        { icon: 'trending-up', text: 'What is rising, and what is on right now' },
        { icon: 'map-pin', text: 'Events and people near you' },
      ]}
      action={{ label: 'Events near you', onPress: () => openDoor('scout', {}) }}
    />
  );
}

export function ReelsTab({ initialReelId, onInitialReelHandled, onExitToDrop }: TabProps['reels']) {
  useEffect(() => {
    if (initialReelId) onInitialReelHandled();
  }, [initialReelId]);
  return (
    <UnbuiltTab
      title="Reels"
      line="Short videos from nights out, by the people who were there."
      holds={[
        { icon: 'film', text: 'A full-screen player, one swipe from clip to clip' },
        { icon: 'heart', text: 'Likes, comments and saved reels' },
        { icon: 'video', text: 'Your own reels from last night' },
      ]}
      action={{ label: "See what's on", onPress: onExitToDrop }}
    />
  );
}
