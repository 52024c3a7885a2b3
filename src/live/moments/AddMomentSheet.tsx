/*
 * Lets the viewer pick a photo or video, add a caption and post it to one event. Posting hands the
 * moment to momentOutbox, and the sheet follows it there by its id: the form is locked while the
 * moment awaits sending, and the sheet closes when the outbox reports it stored. A moment for this
 * event that the outbox holds but isn't waiting to send is taken up again on opening. Closing by
 * hand drops the entry unless it is still waiting, so a moment on its way outlives the sheet.
 */
import { useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { newId } from '../../core/text/ids';
import { excessLengthText } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { isAwaitingSend, NO_CONNECTION, useUnsentEntries } from '../../data/kit/outbox';
import { mediaLimitError } from '../../data/kit/storeMedia';
import type { UnsentEntry } from '../../data/kit/unsentStore';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { MinorVisibilityNote } from '../../eventkit/media/MinorVisibilityNote';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { useEffectAcrossHide } from '../../ui/overlay/suspendedPages';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { momentOutbox } from './momentOutbox';

/**
 * The caption field and the post button share this limit, so the button is disabled by the same
 * length that the counter shows.
 */
const MAX_CAPTION_LENGTH = 200;

/**
 * Turns an outbox entry back into the shape that the picker delivers. localUri comes after the
 * spread, so it wins over a uri within file.
 */
const pickedMediaOf = ({ file, localUri }: UnsentEntry) => ({ ...file, uri: localUri }) as PickedMedia;

/** Form to post a photo or short video to everybody at the event for 24 hours. */
export default function AddMomentSheet({ event, onClose }: ScreenProps<'addMoment'>) {
  const { user } = useAuth();
  const unsent = useUnsentEntries(momentOutbox, user?.id);
  // Looked up on the first render only, since the id, file and caption below start from it. Later
  // changes in the outbox don't overwrite what was typed.
  const [refusedMoment] = useState(() =>
    unsent.find((unsentMoment) => unsentMoment.event_id === event.id && !isAwaitingSend(unsentMoment)),
  );
  // A retry uses the same id, so that it creates no duplicate.
  const [id] = useState(refusedMoment?.id ?? newId);
  // An entry without a localUri brings back its caption but no file, so one must be picked again
  // before posting.
  const [file, setFile] = useState(refusedMoment?.localUri ? pickedMediaOf(refusedMoment) : null);
  const [caption, setCaption] = useState(refusedMoment?.caption ?? '');
  // Found only while the moment waits. Once it is refused this becomes undefined, which unlocks
  // the form for another attempt under the same id.
  const pendingMoment = unsent.find((unsentMoment) => unsentMoment.id === id && isAwaitingSend(unsentMoment));

  // The outbox may report other moments as well, and those must not close this form. It calls
  // onClose directly, because a stored moment leaves nothing to drop.
  const onPosted = useEffectEvent((postedId: string) => {
    if (postedId === id) onClose();
  });
  // Must also run behind the app lock: otherwise a posted moment would stay in the form, ready to be posted
  // again.
  useEffectAcrossHide(true, () => momentOutbox.onStored((_, moment) => onPosted(moment.id)));

  const pickFile = async () => {
    const pickedMedia = await pickMedia({ kinds: ['images', 'videos'] });
    // No result at all is treated as missing access. An empty list passes through the checks below
    // without effect, so the file picked before stays.
    if (!pickedMedia) return showToast('Photo library access required', 'info');
    // Checked before the file is set, so that one beyond the limits doesn't replace a usable one.
    const problem = pickedMedia[0] && mediaLimitError('moment', pickedMedia[0]);
    if (problem) return showToast(problem, 'error');
    if (pickedMedia[0]) setFile(pickedMedia[0]);
  };
  const post = () => {
    if (!user) return openSignIn('Sign in to post a moment');
    // A moment that already waits in the outbox isn't handed over a second time.
    if (!file || pendingMoment) return;
    // A caption of nothing but spaces becomes null. The sheet stays open after this call, and
    // onPosted closes it.
    momentOutbox.post(user.id, { id, event_id: event.id, caption: caption.trim() || null }, file);
  };
  const close = () => {
    // A refused entry left in the outbox would fill the form again at the next opening. One that
    // still waits is kept, as the text below the form promises that it goes on.
    if (!pendingMoment) momentOutbox.drop(id);
    onClose();
  };

  return (
    <Sheet
      title="Add a Moment"
      caption="Disappears in 24 hours"
      closeOnBackdrop={!file && !caption}
      isUnsaved={!!(file || caption) && !pendingMoment}
      onClose={close}
      footer={
        <Button
          wide
          label="Post Moment"
          busy={!!pendingMoment}
          disabled={!file || !!excessLengthText(caption, MAX_CAPTION_LENGTH)}
          onPress={post}
        />
      }
    >
      <View style={styles.content}>
        <MediaPicker file={file} onPress={pendingMoment ? undefined : () => void pickFile()} />
        <TextField
          multiline
          counter
          hideLabel
          label="Caption"
          placeholder="Add a caption..."
          characterLimit={MAX_CAPTION_LENGTH}
          value={caption}
          editable={!pendingMoment}
          onChangeText={setCaption}
        />
        <MinorVisibilityNote />
        {pendingMoment && (
          <Text variant="caption" role="status" center>
            {pendingMoment.reason === NO_CONNECTION
              ? 'No connection. It will be sent once you are back online.'
              : 'It goes on when you close this.'}
          </Text>
        )}
      </View>
    </Sheet>
  );
}

/** Shows the picked file, or a button to pick one. */
function MediaPicker({ file, onPress }: { file: PickedMedia | null; onPress?: () => void }) {
  // Without onPress the picker is disabled but still shows its file, which is how the form locks
  // it while a moment waits.
  const colors = useColors();
  return (
    <PressableScale
      accessibilityLabel={file ? 'Pick another photo or video' : 'Tap to pick photo or video'}
      disabled={!onPress}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.area, { backgroundColor: colors.fill, borderColor: colors.line }, !file && styles.empty]}
    >
      {file?.type === 'image' && <SmartImage source={file.uri} style={StyleSheet.absoluteFill} />}
      {file?.type === 'video' && <VideoPreview url={file.uri} />}
      {file ? (
        <View style={[styles.change, { backgroundColor: colors.scrim }]}>
          <Icon name="refresh-cw" size={16} color="#ffffff" />
        </View>
      ) : (
        <>
          <Icon name="camera" size={32} color="primaryInk" />
          <Text variant="row">Tap to pick photo or video</Text>
        </>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  content: { gap: ROW_GAP, paddingBottom: SPACING.sm },
  area: {
    height: 240,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderWidth: 1,
    borderRadius: 14,
    overflow: 'hidden',
  },
  empty: { borderStyle: 'dashed' },
  change: {
    position: 'absolute',
    right: 12,
    bottom: 12,
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
