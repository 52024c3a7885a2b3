import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { onReconnect } from '../../device/network/connection';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PicturePill } from '../../ui/PicturePill';
import { Text } from '../../ui/Text';

const VIDEO_ERROR = {
  icon: 'video-off',
  title: "Couldn't play this reel",
  message: "The video couldn't be reached. Check your connection and try again.",
};
const PHOTO_ERROR = {
  icon: 'camera-off',
  title: "Couldn't show this reel",
  message: "The photo couldn't be reached. Check your connection and try again.",
};

/** Error state of a reel's media; retries automatically when the device is back online. */
export function MediaError({ isVideo, onRetry }: { isVideo: boolean; onRetry: () => void }) {
  const { icon, title, message } = isVideo ? VIDEO_ERROR : PHOTO_ERROR;
  const retry = useEffectEvent(onRetry);
  useEffect(() => onReconnect(() => retry()), []);
  return (
    <View role="alert" style={styles.cover}>
      <Icon name={icon} size={34} color="#ffffff" />
      <Text variant="heading" color="#ffffff" center>
        {title}
      </Text>
      <Text variant="cardBody" color="#ffffff" center style={styles.message}>
        {message}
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
    // Keeps clear of the text below.
    paddingBottom: '50%',
    backgroundColor: '#000000',
  },
  message: { opacity: 0.8, maxWidth: 300 },
});
