import { useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { tooLong } from '../../core/text/limits';
import { isDue, NO_CONNECTION, useUnsent } from '../../data/kit/outbox';
import { tooMuch } from '../../data/kit/storeMedia';
import type { Unsent } from '../../data/kit/unsent';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { SeenBy } from '../../eventkit/media/SeenBy';
import { StillVideo } from '../../eventkit/media/StillVideo';
import { type DoorProps, openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { useLasting } from '../../ui/overlay/resting';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { newMoments } from './newMoments';

const LONGEST = 200;

const fileOf = ({ file, localUri }: Unsent) => ({ ...file, uri: localUri }) as PickedMedia;

/** Shows a photo or short video to everybody at an event, for a day. */
export default function AddMomentSheet({ event, onClose }: DoorProps<'addMoment'>) {
  const { user } = useAuth();
  const unsent = useUnsent(newMoments, user?.id);
  const [refused] = useState(() => unsent.find((one) => one.event_id === event.id && !isDue(one)));
  // Sent again after a failure, it stays one moment.
  const [id] = useState(refused?.id ?? newId);
  const [file, setFile] = useState(refused?.localUri ? fileOf(refused) : null);
  const [caption, setCaption] = useState(refused?.caption ?? '');
  const leaving = unsent.find((one) => one.id === id && isDue(one));

  const onPosted = useEffectEvent((posted: string) => {
    if (posted === id) onClose();
  });
  // Behind the app lock too: a moment that has arrived would stand there to be posted.
  useLasting(true, () => newMoments.onStored((_, moment) => onPosted(moment.id)));

  const pick = async () => {
    const picked = await pickMedia({ kinds: ['images', 'videos'] });
    if (!picked) return tell('Photo library access required', 'info');
    const problem = picked[0] && tooMuch('moment', picked[0]);
    if (problem) return tell(problem, 'error');
    if (picked[0]) setFile(picked[0]);
  };
  const post = () => {
    if (!user) return openSignIn('Sign in to post a moment');
    if (!file || leaving) return;
    newMoments.post(user.id, { id, event_id: event.id, caption: caption.trim() || null }, file);
  };
  const close = () => {
    if (!leaving) newMoments.drop(id);
    onClose();
  };

  return (
    <Sheet
      title="Add a Moment"
      caption="Disappears in 24 hours"
      closeOnVeil={!file && !caption}
      isUnsaved={!!(file || caption) && !leaving}
      onClose={close}
      footer={
        <Button
          wide
          label="Post Moment"
          busy={!!leaving}
          disabled={!file || !!tooLong(caption, LONGEST)}
          onPress={post}
        />
      }
    >
      <View style={styles.content}>
        <Picked file={file} onPress={leaving ? undefined : () => void pick()} />
        <TextField
          multiline
          counter
          hideLabel
          label="Caption"
          placeholder="Add a caption..."
          most={LONGEST}
          value={caption}
          editable={!leaving}
          onChangeText={setCaption}
        />
        <SeenBy />
        {leaving && (
          <Text variant="caption" role="status" center>
            {leaving.reason === NO_CONNECTION
              ? 'No connection. It goes out by itself once you are back.'
              : 'It goes on when you close this.'}
          </Text>
        )}
      </View>
    </Sheet>
  );
}

/** What was picked, or the way to it. */
function Picked({ file, onPress }: { file: PickedMedia | null; onPress?: () => void }) {
  const roles = useRoles();
  return (
    <PressableScale
      accessibilityLabel={file ? 'Pick another photo or video' : 'Tap to pick photo or video'}
      disabled={!onPress}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.area, { backgroundColor: roles.fill, borderColor: roles.line }, !file && styles.empty]}
    >
      {file?.type === 'image' && <SmartImage source={file.uri} style={StyleSheet.absoluteFill} />}
      {file?.type === 'video' && <StillVideo url={file.uri} />}
      {file ? (
        <View style={[styles.change, { backgroundColor: roles.scrim }]}>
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
