import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import {
  canRecordVideo,
  RECORDING_COUNTDOWN_SECONDS,
  requestCameraAccess,
} from '../../device/files/recordVideo';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { CameraCountdown } from './CameraCountdown';
import { UnsentReels } from './UnsentReels';
import type { ReelEditorState } from './useReelEditor';

/** Selects the source of the video or photo. */
export function PickStep({ reel }: { reel: ReelEditorState }) {
  const [isCounting, setCounting] = useState(false);
  // The gallery closes at once, but long or cloud-stored videos take time to load.
  const [isOpening, setOpening] = useState(false);
  const choose = async () => {
    setOpening(true);
    await reel.choose();
    setOpening(false);
  };
  const record = async () => {
    if (!(await requestCameraAccess()))
      return showToast('Camera and microphone permissions are required to record.', 'error');
    if (RECORDING_COUNTDOWN_SECONDS) setCounting(true);
    else void reel.record();
  };
  return (
    <View style={styles.step}>
      <UnsentReels reel={reel} />
      <MediaSourceButton
        icon="image"
        title="Choose from Gallery"
        text={isOpening ? 'Opening…' : 'Up to 60 seconds · MP4, MOV, JPG'}
        isBusy={isOpening}
        onPress={() => void choose()}
      />
      {canRecordVideo() && (
        <MediaSourceButton
          icon="video"
          title="Record a Video"
          text={
            RECORDING_COUNTDOWN_SECONDS ? '3s countdown · Camera & Mic required' : 'Camera & Mic required'
          }
          onPress={() => void record()}
        />
      )}
      <Text variant="caption" center>
        Vertical 9:16 videos perform best
      </Text>
      {isCounting && (
        <CameraCountdown
          onEnd={(isOver) => {
            setCounting(false);
            if (isOver) void reel.record();
          }}
        />
      )}
    </View>
  );
}

interface MediaSourceButtonProps {
  icon: string;
  title: string;
  text: string;
  isBusy?: boolean;
  onPress: () => void;
}

function MediaSourceButton({ icon, title, text, isBusy, onPress }: MediaSourceButtonProps) {
  const colors = useColors();
  return (
    <PressableScale
      accessibilityLabel={title}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.source, { borderColor: colors.tintLine, backgroundColor: colors.fill }]}
    >
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        {isBusy ? (
          <ActivityIndicator color={colors.text} />
        ) : (
          <Icon name={icon} size={24} color="primaryInk" />
        )}
      </View>
      <Text variant="row">{title}</Text>
      <Text variant="caption">{text}</Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  step: { gap: SPACING.md },
  source: {
    minHeight: 150,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    padding: SPACING.md,
    borderRadius: RADIUS.glass,
    borderWidth: 1.5,
    borderStyle: 'dashed',
  },
  disc: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: SPACING.xs,
  },
});
