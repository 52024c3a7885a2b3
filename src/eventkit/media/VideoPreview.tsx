import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import { useIsOnScreen } from './useIsOnScreen';

/** A video at rest shows its first frame; with sound only while it plays. Out of sight it holds no player: phones have few. */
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
