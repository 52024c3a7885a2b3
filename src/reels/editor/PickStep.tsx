import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { COUNTDOWN_SECONDS, canRecord, mayRecord } from '../../device/files/recordVideo';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { CameraCountdown } from './CameraCountdown';
import type { NewReelState } from './useNewReel';
import { WaitingReels } from './WaitingReels';

/** Where the video or photo comes from. */
export function PickStep({ reel }: { reel: NewReelState }) {
  const [isCounting, setCounting] = useState(false);
  // A phone closes its gallery at once: a long video, or one that it keeps online, comes later.
  const [isOpening, setOpening] = useState(false);
  const choose = async () => {
    setOpening(true);
    await reel.choose();
    setOpening(false);
  };
  const record = async () => {
    if (!(await mayRecord()))
      return tell('Camera and microphone permissions are required to record.', 'error');
    if (COUNTDOWN_SECONDS) setCounting(true);
    else void reel.record();
  };
  return (
    <View style={styles.step}>
      <WaitingReels reel={reel} />
      <Source
        icon="image"
        title="Choose from Gallery"
        line={isOpening ? 'Opening…' : 'Up to 60 seconds · MP4, MOV, JPG'}
        isBusy={isOpening}
        onPress={() => void choose()}
      />
      {canRecord() && (
        <Source
          icon="video"
          title="Record a Video"
          line={COUNTDOWN_SECONDS ? '3s countdown · Camera & Mic required' : 'Camera & Mic required'}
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

interface SourceProps {
  icon: string;
  title: string;
  line: string;
  isBusy?: boolean;
  onPress: () => void;
}

function Source({ icon, title, line, isBusy, onPress }: SourceProps) {
  const roles = useRoles();
  return (
    <PressableScale
      accessibilityLabel={title}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.source, { borderColor: roles.tintLine, backgroundColor: roles.fill }]}
    >
      <View style={[styles.disc, { backgroundColor: roles.tint }]}>
        {isBusy ? (
          <ActivityIndicator color={roles.text} />
        ) : (
          <Icon name={icon} size={24} color="primaryInk" />
        )}
      </View>
      <Text variant="row">{title}</Text>
      <Text variant="caption">{line}</Text>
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
