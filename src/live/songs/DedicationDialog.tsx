/*
 * Collects an optional message for a chosen song and adds the request to the playlist. The send
 * button and closing the sheet both lead to the same send step, and the outcome decides what
 * closing means next. The parent learns through onClose whether the request was stored, and it has
 * to unmount the dialog then.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { refusalText } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import type { MusicTrack } from '../../data/events/night/musicService';
import { PlaylistManager } from '../../data/events/night/playlistManager';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { SongCover } from './SongCover';

/**
 * Used for both the field's character limit and its maximum length, so the two stay equal.
 */
const MAX_DEDICATION_LENGTH = 120;

interface DedicationDialogProps {
  eventId: string;
  userId: string;
  track: MusicTrack;
  /**
   * Gets true once the request has been added, and false if the user gives up after a failed
   * attempt.
   */
  onClose: (isStored: boolean) => void;
}

/**
 * Dialog for a message to the DJ with a song request. Closing the dialog also sends the request, unless an
 * earlier attempt failed.
 */
export function DedicationDialog({ eventId, userId, track, onClose }: DedicationDialogProps) {
  const [text, setText] = useState('');
  const [state, setState] = useState<'' | 'sending' | 'failed'>('');
  // Created once per opened dialog, so a retry after a failure sends the same id as the first
  // attempt.
  const [id] = useState(newId);

  const send = async () => {
    // A second press or a close while a request is running does nothing, so the sheet stays open
    // until the result is known.
    if (state === 'sending') return;
    setState('sending');
    try {
      await PlaylistManager.addTrack(eventId, userId, id, track, text);
      // The state stays at sending after success, which blocks another send until the parent
      // removes the dialog.
      onClose(true);
    } catch (error) {
      // From here on, closing the sheet gives up instead of sending again, and the Cancel button
      // appears. The text is kept for a retry.
      setState('failed');
      showToast(`Could not add track. ${refusalText(error) ?? 'Try again.'}`, 'error');
    }
  };

  return (
    <Sheet
      kind="dialog"
      label={track.title}
      header={null}
      closeButton={false}
      closeOnBackdrop={false}
      onClose={() => (state === 'failed' ? onClose(false) : void send())}
    >
      <View style={styles.song}>
        <SongCover url={track.thumbnail} />
        <View style={styles.words}>
          <Text variant="cardTitle">🎧 {track.title}</Text>
          <Text variant="caption">{track.artist}</Text>
        </View>
      </View>
      <TextField
        autoFocus
        hideLabel
        label="Message to the DJ"
        hint="Everybody reads it beside the song."
        placeholder="Say something to the DJ (optional) — e.g. “it’s my birthday!”"
        multiline
        characterLimit={MAX_DEDICATION_LENGTH}
        maxLength={MAX_DEDICATION_LENGTH}
        counter
        value={text}
        onChangeText={setText}
      />
      <Button
        wide
        label="Send request"
        busy={state === 'sending'}
        onPress={() => void send()}
        style={styles.send}
      />
      {state === 'failed' && <Button kind="ghost" label="Cancel" onPress={() => onClose(false)} />}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  song: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, marginVertical: SPACING.lg },
  words: { flex: 1, minWidth: 0 },
  send: { marginTop: SPACING.lg },
});
