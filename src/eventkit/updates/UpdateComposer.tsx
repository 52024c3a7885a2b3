import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { EventUpdates } from '../../data/events/eventUpdates';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { IconButton } from '../../ui/IconButton';
import { TextField } from '../../ui/TextField';
import { UPDATE_TYPES, type UpdateType } from './updateTypes';

const MOST = 280;

interface UpdateComposerProps {
  eventId: string;
  userId: string;
  onPosted: () => void;
}

/** The team's word to everybody who looks at the event. */
export function UpdateComposer({ eventId, userId, onPosted }: UpdateComposerProps) {
  const [text, setText] = useState('');
  const [type, setType] = useState<UpdateType>('info');
  const [isPosting, setPosting] = useState(false);
  /** Stays the same until it is stored: an answer that was lost makes no second update. */
  const sending = useRef({ id: '', message: '' });
  const message = text.trim();

  const post = async () => {
    setPosting(true);
    if (sending.current.message !== message) sending.current = { id: newId(), message };
    const isPosted = await EventUpdates.post({
      id: sending.current.id,
      event_id: eventId,
      author_id: userId,
      message,
      update_type: type,
    });
    setPosting(false);
    if (!isPosted) return tell('Could not post update. Try again.', 'error');
    sending.current = { id: '', message: '' };
    setText('');
    tell('Update posted!', 'success');
    onPosted();
  };

  return (
    <View style={styles.box}>
      <ChipRow
        label="Kind of update"
        options={UPDATE_TYPES}
        value={type}
        onChange={setType}
        soft
        small
        wrap
      />
      <TextField
        label="Update"
        hideLabel
        multiline
        maxLength={MOST}
        placeholder="Post an update to everyone at this event..."
        value={text}
        onChangeText={setText}
        end={
          <IconButton
            kind={message ? 'solid' : 'fill'}
            icon="send"
            iconSize={18}
            label="Post update"
            busy={isPosting}
            disabled={!message || isPosting}
            onPress={() => void post()}
            style={styles.send}
          />
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: SPACING.sm },
  send: { alignSelf: 'flex-end', margin: SPACING.sm },
});
