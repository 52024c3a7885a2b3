import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { whenBack } from '../../device/connection';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PicturePill } from '../../ui/PicturePill';
import { Text } from '../../ui/Text';

/** In place of what did not come; it is tried again by itself once the connection is back. */
export function LostMedia({ isVideo, onRetry }: { isVideo: boolean; onRetry: () => void }) {
  const retry = useEffectEvent(onRetry);
  useEffect(() => whenBack(() => retry()), []);
  return (
    <View role="alert" style={styles.cover}>
      <Icon name={isVideo ? 'video-off' : 'camera-off'} size={34} color="#ffffff" />
      <Text variant="heading" color="#ffffff" center>
        {isVideo ? "Couldn't play this reel" : "Couldn't show this reel"}
      </Text>
      <Text variant="cardBody" color="#ffffff" center style={styles.message}>
        {isVideo ? "The video couldn't be reached." : "The photo couldn't be reached."} Check your connection
        and try again.
      </Text>
      <PicturePill label="Try Again" icon="refresh-cw" onPress={onRetry} />
    </View>
  );
}

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.xxl,
    // Clear of what is written below.
    paddingBottom: '50%',
    backgroundColor: '#000000',
  },
  message: { opacity: 0.8, maxWidth: 300 },
});
