import { useEffect } from 'react';
import type { TabProps } from '../shell/tabs';
import { UnbuiltTab } from '../shell/UnbuiltTab';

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
