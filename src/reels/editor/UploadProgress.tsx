import { StyleSheet, View } from 'react-native';
import { NO_CONNECTION } from '../../data/kit/outbox';
import { RADIUS, SPACING } from '../../theme';
import { PicturePill } from '../../ui/PicturePill';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { isVideo } from './reelForm';
import type { UnsentReel } from './reelOutbox';

const BYTES_PER_MB = 1_048_576;

function uploadStatusOf({ reason, url, bytes, file }: UnsentReel) {
  if (reason === NO_CONNECTION) return 'No connection. It will be sent once you are back online.';
  if (url) return 'Posting…';
  if (bytes) return `Uploading ${Math.max(1, Math.round(bytes / BYTES_PER_MB))} MB…`;
  return isVideo(file) ? 'Making your video smaller…' : 'Uploading…';
}

export function UploadProgress({ reel, onStop }: { reel: UnsentReel; onStop: () => void }) {
  const part = reel.url ? 1 : (reel.part ?? 0);
  return (
    <View style={styles.layer}>
      <Text variant="row" role="status" color="#ffffff" center>
        {uploadStatusOf(reel)}
      </Text>
      <ProgressBar label="Uploading your reel" value={part} height={4} style={styles.bar} />
      <PicturePill small icon="x" label="Stop" accessibilityLabel="Stop posting" onPress={onStop} />
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    ...(StyleSheet.absoluteFill as object),
    left: SPACING.md,
    right: SPACING.md,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
    padding: SPACING.lg,
    borderRadius: RADIUS.glass,
    backgroundColor: 'rgba(0,0,0,0.76)',
  },
  bar: { backgroundColor: 'rgba(255,255,255,0.3)', maxWidth: 260, alignSelf: 'center', width: '100%' },
});
