import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { storageThumb } from '../../core/text/thumb';
import { queryKey } from '../../data/kit/cacheKeys';
import { cachedRead, QueryCache } from '../../data/kit/queryCache';
import { isVideoReel } from '../../data/reels/reelMetadata';
import { type Reel, ReelsRepository } from '../../data/reels/reelsRepository';
import { RADIUS, ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { StripProps } from '../feedStrips';
import { FeedRail } from './FeedRail';
import { StripHeader } from './StripHeader';

const MAX_REELS = 12;
const TILE_SIZE = { width: 118, height: 176 };

const NEWEST_REELS_KEY = queryKey('reels', 'anon', 'newest', '');
const readNewestReels = () =>
  cachedRead(NEWEST_REELS_KEY, () => ReelsRepository.getReelsFeed({ size: MAX_REELS }));

/** Shows the latest reels. A tap opens them in the player. */
export default function ReelsRail({ section }: StripProps) {
  const [reels, setReels] = useState(() => QueryCache.getStale<Reel[]>(NEWEST_REELS_KEY) ?? []);
  useEffect(() => {
    let isUnmounted = false;
    void readNewestReels().then((rows) => rows && !isUnmounted && setReels(rows));
    return () => {
      isUnmounted = true;
    };
  }, []);
  if (!reels.length) return null;
  return (
    <View style={styles.strip}>
      <StripHeader icon="film" title="Reels" caption="tap to watch" />
      <FeedRail label="Reels">
        {reels.map((reel) => (
          <ReelTile key={reel.id} reel={reel} onPress={() => section.onNavigateToReels(reel.id)} />
        ))}
      </FeedRail>
    </View>
  );
}

function ReelTile({ reel, onPress }: { reel: Reel; onPress: () => void }) {
  const colors = useColors();
  const picture = reel.thumbnail_url || (isVideoReel(reel) ? null : reel.media_url);
  const name = reel.profiles?.username;
  return (
    <PressableScale
      accessibilityLabel={`Watch reel by ${name || 'a raroz'}`}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: colors.tint }]}
    >
      {!!picture && (
        <SmartImage source={storageThumb(picture, 240, 360, 60)} style={StyleSheet.absoluteFill} />
      )}
      <View style={[styles.play, { backgroundColor: colors.scrimSoft }]}>
        <Icon name="play" size={16} color="#ffffff" />
      </View>
      <View style={[styles.foot, { backgroundColor: colors.scrimSoft }]}>
        <Text variant="small" color="#ffffff" numberOfLines={1}>
          @{name || 'raroz'}
        </Text>
        <View style={styles.likes}>
          <Icon material name="heart" size={13} color={SIGNAL_COLORS.danger} />
          <Text variant="small" color="#ffffff">
            {shortCount(reel.like_count)}
          </Text>
        </View>
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  strip: { gap: ROW_GAP },
  tile: { ...TILE_SIZE, borderRadius: RADIUS.input, overflow: 'hidden', alignItems: 'center' },
  play: {
    width: 36,
    height: 36,
    marginTop: 52,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
  },
  foot: { position: 'absolute', left: 0, right: 0, bottom: 0, padding: SPACING.sm },
  likes: { flexDirection: 'row', alignItems: 'center', gap: 4 },
});
