import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useWhileOpen } from '../../core/hooks/useWhileOpen';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { tooLong } from '../../core/text/limits';
import { messageOf } from '../../core/text/mask';
import { renewEventNews } from '../../data/events/eventNews';
import { Moments } from '../../data/events/moments';
import { storeMedia, tooMuch } from '../../data/kit/storeMedia';
import { type PickedMedia, pickMedia } from '../../device/pickMedia';
import { type DoorProps, openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';

const LONGEST = 200;

/** Shows a photo or short video to everybody at an event, for a day. */
export default function AddMomentSheet({ event, onClose }: DoorProps<'addMoment'>) {
  const { user } = useAuth();
  // Sent again after a failure, it stays one moment.
  const [id] = useState(newId);
  const [file, setFile] = useState<PickedMedia | null>(null);
  const [caption, setCaption] = useState('');
  const [isPosting, startPosting, endPosting] = useBusy();
  const whileOpen = useWhileOpen();

  const pick = async () => {
    const picked = await pickMedia({ kinds: ['images', 'videos'] });
    if (!picked) return tell('Photo library access required', 'info');
    const problem = picked[0] && tooMuch('moment', picked[0]);
    if (problem) return tell(problem, 'error');
    if (picked[0]) setFile(picked[0]);
  };
  const post = async () => {
    if (!user) return openSignIn('Sign in to post a moment');
    if (!file) return;
    if (!startPosting()) return;
    const signal = whileOpen();
    try {
      const media_url = await storeMedia('moment', file, { signal }).catch((error) => {
        if (!signal.aborted) throw error;
      });
      if (!media_url || signal.aborted) return endPosting();
      const moment = {
        id,
        event_id: event.id,
        media_url,
        media_type: file.type,
        caption: caption.trim() || null,
      };
      if (!(await Moments.post(moment))) throw new Error('Try again');
      tell('Moment posted!', 'success');
      renewEventNews(event.id, 'moments');
      onClose();
    } catch (error) {
      tell(`Failed: ${messageOf(error) || 'Try again'}`, 'error');
      endPosting();
    }
  };

  return (
    <Sheet
      title="Add a Moment"
      caption="Disappears in 24 hours"
      closeOnVeil={!file && !caption}
      onClose={onClose}
      footer={
        <Button
          wide
          label="Post Moment"
          busy={isPosting}
          disabled={!file || !!tooLong(caption, LONGEST)}
          onPress={() => void post()}
        />
      }
    >
      <View style={styles.content}>
        <Picked file={file} onPress={isPosting ? undefined : () => void pick()} />
        <TextField
          multiline
          counter
          hideLabel
          label="Caption"
          placeholder="Add a caption..."
          most={LONGEST}
          value={caption}
          editable={!isPosting}
          onChangeText={setCaption}
        />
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
      {file?.type === 'video' && <Icon name="play" size={40} color="text" />}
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
