import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import { useIsOnScreen } from './useIsOnScreen';

/**
 * Shows a video's first frame, or plays it with sound. Unmounts the player when it is off screen, because
 * phones support only a few.
 */
export function VideoPreview({ url, isPlaying = false }: { url: string; isPlaying?: boolean }) {
  const { ref, isOnScreen } = useIsOnScreen();
  return (
    <>
      <View ref={ref} collapsable={false} style={StyleSheet.absoluteFill}>
        {isOnScreen && (
          <InlinePlayer
            source={url}
            playing={isPlaying}
            muted={!isPlaying}
            loop
            fit="cover"
            onLoading={() => {}}
          />
        )}
      </View>
      {!isPlaying && (
        <View style={styles.play}>
          <Icon name="play-circle" size={26} color="#ffffff" />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  play: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.25)',
    pointerEvents: 'none',
  },
});
