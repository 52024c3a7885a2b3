/*
 * Wraps the inline player in a black box and lays a spinner and a sound switch over it. The parent
 * decides through `isVisible` whether the video plays, and the player reports back through
 * `onLoading` whether the spinner shows. The sound switch writes to the shared audio state, not to
 * state of this component.
 */
import { useState } from 'react';
import { ActivityIndicator, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useColors } from '../../theme';
import { Icon } from '../Icon';
import { audioState, useIsMuted } from './audioState';
import { InlinePlayer } from './InlinePlayer';

export type AutoPlayVideoProps = {
  source: string;
  /** Plays the video while true. */
  isVisible?: boolean;
  style?: StyleProp<ViewStyle>;
  /**
   * "stretch" is handed to the player as "fill"; the other two keep their names.
   */
  resizeMode?: 'cover' | 'contain' | 'stretch';
  shouldLoop?: boolean;
  /** Shows the native player controls instead of the mute button. */
  controls?: boolean;
};

/** A video inside a page: plays while visible and uses the app-wide mute setting. */
export function AutoPlayVideo({
  source,
  isVisible = false,
  style,
  resizeMode = 'cover',
  shouldLoop = true,
  controls = false,
}: AutoPlayVideoProps) {
  const colors = useColors();
  // Comes from shared state, so a press on one video's switch also changes what other readers of
  // `useIsMuted` see.
  const muted = useIsMuted();
  // Starts as true, so the spinner is there from the first frame until the player reports
  // otherwise.
  const [loading, setLoading] = useState(true);
  return (
    <View style={[styles.box, style]}>
      <InlinePlayer
        source={source}
        playing={isVisible}
        loop={shouldLoop}
        fit={resizeMode === 'stretch' ? 'fill' : resizeMode}
        controls={controls}
        onLoading={setLoading}
      />
      {loading && (
        <View style={[StyleSheet.absoluteFill, styles.overlay]} aria-hidden>
          <ActivityIndicator color="#00f2ff" />
        </View>
      )}
      {!controls && (
        <Pressable
          accessibilityRole="switch"
          accessibilityLabel="Sound"
          accessibilityState={{ checked: !muted }}
          aria-checked={!muted}
          onPress={() => audioState.setMuted(!muted)}
          style={styles.mute}
        >
          <View style={[styles.disc, { backgroundColor: colors.scrimSoft }]}>
            <Icon name={muted ? 'volume-x' : 'volume-2'} size={16} color="#ffffff" />
          </View>
        </Pressable>
      )}
    </View>
  );
}

/**
 * `import()` loaders such as the one in the avatar viewer expect the component under `default`.
 */
export default AutoPlayVideo;

/**
 * The spinner's overlay lets touches through, so the player below stays usable while loading. The
 * 36-pixel disc with 4 pixels of padding on each side gives the sound switch a touch area of 44.
 */
const styles = StyleSheet.create({
  box: { backgroundColor: '#000000', overflow: 'hidden' },
  overlay: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.2)',
    pointerEvents: 'none',
  },
  mute: { position: 'absolute', right: 4, bottom: 4, padding: 4 },
  disc: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
});
