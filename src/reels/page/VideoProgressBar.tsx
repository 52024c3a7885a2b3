import { useEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import type { MediaPlayer } from '../../ui/media/player';
import { usePan } from '../../ui/usePan';

/** Playback position; tap or drag to seek. */
export function VideoProgressBar({ player }: { player: MediaPlayer }) {
  const colors = useColors();
  const width = useRef(0);
  const [playedFraction, setPlayedFraction] = useState(0);
  const [dragged, setDragged] = useState<number | null>(null);
  useEffect(() => {
    const updatePosition = () => setPlayedFraction(player.duration ? player.position / player.duration : 0);
    updatePosition();
    return player.listen((event) => event === 'moved' && updatePosition());
  }, [player]);

  const progressAt = (x: number) => Math.min(1, Math.max(0, x / (width.current || 1)));
  const seek = (progress: number) => {
    if (!player.duration) return;
    player.seek(progress * player.duration);
    setPlayedFraction(progress);
  };
  const from = useRef(0);
  const pan = usePan({
    isExclusive: true,
    shouldHandle: ({ dx, dy }) => Math.abs(dx) > 3 && Math.abs(dx) > Math.abs(dy),
    onMove: ({ dx }) => setDragged(progressAt(from.current * width.current + dx)),
    onEnd({ dx }) {
      setDragged(null);
      // Browsers also send a click after a mouse drag, so keep the position for it.
      from.current = progressAt(from.current * width.current + dx);
      seek(from.current);
    },
    onInterrupted: () => setDragged(null),
  });
  const progress = dragged ?? playedFraction;
  return (
    <View {...pan} style={styles.reach}>
      <Pressable
        accessible={false}
        tabIndex={-1}
        onLayout={({ nativeEvent }) => {
          width.current = nativeEvent.layout.width;
        }}
        onPressIn={({ nativeEvent }) => {
          from.current = progressAt(nativeEvent.locationX);
        }}
        // Web: the press event has no position on the bar.
        onPress={() => seek(from.current)}
        style={styles.press}
      >
        <View style={[styles.track, dragged !== null && styles.thick]}>
          <View
            style={[
              styles.played,
              { backgroundColor: colors.scrimInk(colors.primary), transform: [{ scaleX: progress }] },
            ]}
          />
        </View>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  reach: { height: 24 },
  press: { flex: 1, justifyContent: 'center' },
  track: {
    height: 2,
    borderRadius: 3,
    overflow: 'hidden',
    pointerEvents: 'none',
    backgroundColor: 'rgba(255,255,255,0.3)',
  },
  thick: { height: 6 },
  played: { flex: 1, transformOrigin: 'left' },
});
