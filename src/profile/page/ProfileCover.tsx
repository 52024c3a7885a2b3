/*
 * Shows the cover band of the own profile: the picture if there is one, otherwise two decorative
 * rings. Tapping the picture opens it in a viewer, and the camera button calls onChange in either
 * case. An unsent picture is shown from its local file, with a spinner while it is waiting.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { alpha, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { pictureUrlOf, type UnsentPicture } from '../edit/pictureOutbox';

interface Props {
  url: string | null;
  /** New picture that isn't uploaded yet. */
  unsentPicture: UnsentPicture | undefined;
  isRounded: boolean;
  onChange: () => void;
}

export function ProfileCover({ url, unsentPicture, isRounded, onChange }: Props) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  // Decides between picture and rings and is what the viewer opens. The band itself loads the
  // local file or a thumbnail of the stored URL, so its source can differ from the viewer's.
  const displayedUrl = pictureUrlOf(unsentPicture, url);
  // The picture's touch area fills the whole band. The camera button has to come after it, so that
  // it lies on top and gets its own taps.
  return (
    <View
      style={[
        styles.band,
        !!displayedUrl && styles.withPicture,
        isRounded && styles.rounded,
        { backgroundColor: alpha(colors.primary, 0.14) },
      ]}
    >
      {displayedUrl ? (
        <PressableScale
          accessibilityLabel="View your cover photo"
          scaleTo={1}
          onPress={() => setOpen(true)}
          style={StyleSheet.absoluteFill}
        >
          <SmartImage source={unsentPicture?.localUri ?? thumb.cover(url)} style={StyleSheet.absoluteFill} />
        </PressableScale>
      ) : (
        <>
          <View style={[styles.ring, styles.ringAbove, { borderColor: alpha(colors.primary, 0.2) }]} />
          <View style={[styles.ring, styles.ringBelow, { borderColor: alpha(colors.primary, 0.2) }]} />
        </>
      )}
      {unsentPicture?.sending === 'waiting' && <ActivityIndicator color="#ffffff" style={styles.busy} />}
      <IconButton
        kind="scrim"
        icon="camera"
        label="Change your cover photo"
        size={36}
        iconSize={18}
        onPress={onChange}
        style={styles.change}
      />
      <AvatarViewerModal
        visible={isOpen}
        uri={displayedUrl}
        title="Your cover photo"
        onClose={() => setOpen(false)}
      />
    </View>
  );
}

/**
 * The band grows from 84 to 120 with a picture, which works because withPicture follows band in
 * the style list. Each ring is 180 wide and moved out by 90, so its center lies on the band's edge
 * and the outer half is cut off by the hidden overflow.
 */
const styles = StyleSheet.create({
  band: { height: 84, overflow: 'hidden' },
  withPicture: { height: 120 },
  rounded: { borderRadius: 22 },
  ring: { position: 'absolute', width: 180, height: 180, borderRadius: 90, borderWidth: 18 },
  ringAbove: { top: -90, left: -50 },
  ringBelow: { bottom: -90, right: -50 },
  busy: { position: 'absolute', top: 12, right: 16 },
  change: { position: 'absolute', right: 12, top: 12 },
});
