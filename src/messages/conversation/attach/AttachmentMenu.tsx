/*
 * Offers five things to attach to a direct message and turns each choice into one call of the
 * thread's attach. Photos, the location and the profile card have to be fetched first, and a
 * failure there ends in a toast with nothing attached. An event is picked in ShareEventSheet,
 * which opens on top of the menu. Sending itself is up to the thread.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { readOwnProfileRow } from '../../../core/backend/ownProfileRow';
import { accuracyText } from '../../../core/geo';
import { pickMedia } from '../../../device/files/pickMedia';
import { LocationService } from '../../../device/place/locationService';
import { GUTTER, SPACING } from '../../../theme';
import { ChoiceTile, THIRD_WIDTH_STYLE } from '../../../ui/ChoiceTile';
import { showConfirm } from '../../../ui/overlay/prompts';
import { useToast } from '../../../ui/toast/ToastProvider';
import type { DirectThread } from '../directThread';
import { ShareEventSheet } from './ShareEventSheet';
import { vibeCardText } from './vibeCardText';

interface Props {
  thread: Pick<DirectThread, 'me' | 'partner' | 'attach'>;
  onClose: () => void;
}

export function AttachmentMenu({ thread: { me, partner, attach }, onClose }: Props) {
  const toast = useToast();
  const [isLocating, setLocating] = useState(false);
  const [isChoosing, setChoosing] = useState(false);

  // Serves both the camera and the photos tile. A missing result means the source could not be
  // opened and shows an error; an empty list attaches nothing and stays silent. Only the first
  // picked item is used.
  const sendPhoto = async (camera: boolean) => {
    const pickedMedia = await pickMedia({ quality: 0.7, crop: 'free', camera });
    if (!pickedMedia) return toast.show(`Your ${camera ? 'camera' : 'photos'} could not be opened.`, 'error');
    const [photo] = pickedMedia;
    if (photo) attach({ kind: 'photo', uri: photo.uri, mimeType: photo.mimeType, fileName: photo.name });
  };

  // The question comes before the reading, so the position is not even read unless the user
  // agrees.
  const sendPlace = async () => {
    const isConfirmed = await showConfirm({
      title: 'Share your location?',
      message: `@${partner.username || 'Raroz'} will see exactly where you are right now.`,
      action: 'Share',
      icon: 'map-pin',
    });
    if (!isConfirmed) return;
    setLocating(true);
    // The catch turns a rejection into null. That way the busy state is always cleared, and one
    // toast covers both a failed and an empty reading.
    const fix = await LocationService.readExact().catch(() => null);
    setLocating(false);
    // The accuracy text travels along with the coordinates as doubt.
    if (fix) attach({ kind: 'location', latitude: fix.lat, longitude: fix.lon, doubt: accuracyText(fix) });
    else toast.show('Could not get your location. Enable location services.', 'error');
  };

  // Closes the menu before reading the profile, so it does not stay open during the wait. The
  // attachment or the error toast follows once the row has arrived.
  const sendCard = async () => {
    onClose();
    const row = await readOwnProfileRow(me);
    if (row) attach({ kind: 'vibe_card', text: vibeCardText(row) });
    else toast.show('Could not share Rera Vode.', 'error');
  };

  // Closes the whole menu, not just the event sheet. Leaving the sheet without a choice only
  // resets isChoosing and returns to the menu.
  const choose = (eventId: string) => {
    onClose();
    attach({ kind: 'event', eventId });
  };

  return (
    <View role="group" aria-label="Attach" style={styles.row}>
      <ChoiceTile
        style={THIRD_WIDTH_STYLE}
        icon="camera"
        label="Camera"
        onPress={() => void sendPhoto(true)}
      />
      <ChoiceTile
        style={THIRD_WIDTH_STYLE}
        icon="image"
        label="Photos"
        onPress={() => void sendPhoto(false)}
      />
      <ChoiceTile
        style={THIRD_WIDTH_STYLE}
        icon="map-pin"
        label="Location"
        busy={isLocating}
        onPress={() => void sendPlace()}
      />
      <ChoiceTile style={THIRD_WIDTH_STYLE} icon="zap" label="Share Yolv" onPress={() => setChoosing(true)} />
      <ChoiceTile style={THIRD_WIDTH_STYLE} icon="user" label="Rera Vode" onPress={() => void sendCard()} />
      {isChoosing && <ShareEventSheet userId={me} onChoose={choose} onClose={() => setChoosing(false)} />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: SPACING.sm,
    paddingHorizontal: GUTTER,
    paddingTop: SPACING.sm,
  },
});
