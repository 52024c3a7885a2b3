import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { whenAwake } from '../../device/awake';
import { openDoor, openSignIn } from '../../shell/doors';
import { useHides } from '../../shell/identity/useHides';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, RING, ROW_GAP } from '../../theme';
import { AddStoryBubble } from './AddStoryBubble';
import { postStory, useStoryUpload } from './postStory';
import { StoryBubble } from './StoryBubble';
import { bringStoryRings, loadStoryRings, type StoryRing, useStoryRings } from './stories';

/** More follow as the row is drawn aside. */
const STEP = 15;
const BUBBLE = 62 + ROW_GAP;
/** Names may be a little wider than the picture above them. */
const NAME_ROOM = 5;

export interface StoriesRowProps {
  /** What a larger request has brought along, null until it has; left out, the row asks by itself. */
  given?: readonly StoryRing[] | null;
  /** How far it reaches beyond its column, to the screen's edge. */
  bleed?: number;
}

/** What people tell today: the user first, then those they follow. */
export function StoriesRow({ given, bleed = GUTTER }: StoriesRowProps) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const hides = useHides();
  const rings = useStoryRings(userId);
  const upload = useStoryUpload(userId);
  const [drawn, setDrawn] = useState(STEP);
  const reach = Math.max(bleed, NAME_ROOM);
  const asksItself = given === undefined;

  const asks = asksItself ? userId : null;
  const { reload } = useRead(asks ?? '', async () => (asks ? loadStoryRings(asks) : null));
  const renew = useEffectEvent(reload);
  useEffect(() => whenAwake(() => renew()), []);
  useEffect(() => {
    if (userId && given) bringStoryRings(userId, given);
  }, [userId, given]);

  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      role="group"
      aria-label="Stories"
      scrollEventThrottle={100}
      onScroll={({ nativeEvent: { contentOffset, layoutMeasurement } }) => {
        const inView = Math.ceil((contentOffset.x + layoutMeasurement.width) / BUBBLE);
        if (inView + 2 > drawn) setDrawn(drawn + STEP);
      }}
      style={{ marginHorizontal: -reach, marginVertical: -RING }}
      contentContainerStyle={[styles.row, { paddingHorizontal: reach }]}
    >
      <AddStoryBubble
        username={profile?.username}
        avatarUrl={profile?.avatar_url}
        upload={upload}
        onPress={() => void (userId ? postStory(userId, hides) : openSignIn())}
      />
      {rings.slice(0, drawn).map((ring) => (
        <StoryBubble
          key={ring.id}
          story={ring}
          onPress={() => openDoor('stories', { people: rings, startWith: ring.id })}
        />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ row: { gap: ROW_GAP, paddingVertical: RING } });
