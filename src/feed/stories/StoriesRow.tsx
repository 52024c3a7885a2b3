import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { onResume } from '../../device/onResume';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { openScreen, openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { FOCUS_RING_SPACE, GUTTER, ROW_GAP } from '../../theme';
import { AddStoryBubble } from './AddStoryBubble';
import { postStory, useStoryUpload } from './postStory';
import { StoryBubble } from './StoryBubble';
import { applyStoryRings, readStoryRings, type StoryRing, useStoryRings } from './stories';

/** Number of additional rings rendered as the user scrolls. */
const RINGS_PER_STEP = 15;
const BUBBLE_WIDTH = 62 + ROW_GAP;
/** Width by which names may extend beyond the picture. */
const NAME_OVERHANG = 5;

export interface StoriesRowProps {
  /** Stories from a combined request; null while loading. If undefined, the row sends its own request. */
  preloadedRings?: readonly StoryRing[] | null;
  /** Distance by which the row extends beyond its column to the screen edge. */
  bleed?: number;
}

/** Shows the stories of the last 24 hours: the user's own first, then those of followed people. */
export function StoriesRow({ preloadedRings, bleed = GUTTER }: StoriesRowProps) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const isHidden = useIsHidden();
  const rings = useStoryRings(userId);
  const upload = useStoryUpload(userId);
  const [renderedCount, setRenderedCount] = useState(RINGS_PER_STEP);
  const sideOverhang = Math.max(bleed, NAME_OVERHANG);
  const loadsRings = preloadedRings === undefined;

  const readForUserId = loadsRings ? userId : null;
  const { reload } = useRead(readForUserId ?? '', async () =>
    readForUserId ? readStoryRings(readForUserId) : null,
  );
  const refetch = useEffectEvent(reload);
  useEffect(() => onResume(() => refetch()), []);
  useEffect(() => {
    if (userId && preloadedRings) applyStoryRings(userId, preloadedRings);
  }, [userId, preloadedRings]);

  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      role="group"
      aria-label="Stories"
      scrollEventThrottle={100}
      onScroll={({ nativeEvent: { contentOffset, layoutMeasurement } }) => {
        const visibleCount = Math.ceil((contentOffset.x + layoutMeasurement.width) / BUBBLE_WIDTH);
        if (visibleCount + 2 > renderedCount) setRenderedCount(renderedCount + RINGS_PER_STEP);
      }}
      style={{ marginHorizontal: -sideOverhang, marginVertical: -FOCUS_RING_SPACE }}
      contentContainerStyle={[styles.row, { paddingHorizontal: sideOverhang }]}
    >
      <AddStoryBubble
        username={profile?.username}
        avatarUrl={profile?.avatar_url}
        upload={upload}
        onPress={() => void (userId ? postStory(userId, isHidden) : openSignIn())}
      />
      {rings.slice(0, renderedCount).map((ring) => (
        <StoryBubble
          key={ring.id}
          story={ring}
          onPress={() => openScreen('stories', { people: rings, startWith: ring.id })}
        />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ row: { gap: ROW_GAP, paddingVertical: FOCUS_RING_SPACE } });
