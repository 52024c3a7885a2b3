import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST_TYPED, tooLong } from '../../core/text/limits';
import { messageOf } from '../../core/text/mask';
import { EventUpdates } from '../../data/events/night/eventUpdates';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useWindow } from '../../ui/useWindow';
import { useKnownEvent } from '../eventStore';
import {
  HELD_CHOICES,
  PAGE_CHOICES,
  pingsFollowers,
  pingsGuests,
  TEAM_CHOICES,
  type UpdateType,
} from './updateTypes';

/** For a quick word. */
const SHORT = 280;

interface UpdateComposerProps {
  fieldRef?: RefObject<TextInputInstance | null>;
  eventId: string;
  userId: string;
  /** With the choices of whoever runs the event. */
  isTeams?: boolean;
  /** What is out already. */
  updates: readonly { id: string }[];
  onPosted: () => void;
}

interface Draft {
  /** Another one with each change. Sent again as it is, also by an app that was closed meanwhile, it is one update. */
  id: string;
  text: string;
  type: UpdateType;
}

/** The team's word to everybody who looks at the event. What was typed stays until it is posted. */
export function UpdateComposer({
  fieldRef,
  eventId,
  userId,
  isTeams = false,
  updates,
  onPosted,
}: UpdateComposerProps) {
  const most = isTeams ? MOST_TYPED.text : SHORT;
  const isHeld = !!useKnownEvent(eventId)?.auto_hidden;
  const choices = isHeld ? HELD_CHOICES : isTeams ? TEAM_CHOICES : PAGE_CHOICES;
  const [draft, setDraft] = useState<Draft>(() => ({ id: newId(), text: '', type: choices[0].key }));
  const [isPosting, startPosting, endPosting] = useBusy();
  const { id, text } = draft;
  const { key: type } = choices.find(({ key }) => key === draft.type) ?? choices[0];
  const message = text.trim();
  const { cards: hasMouse } = useWindow();
  const change = (changed: Partial<Draft>) => setDraft((now) => ({ ...now, id: newId(), ...changed }));
  const { clearDraft } = useDraft(
    `draft:update:${userId}:${eventId}${isTeams ? ':team' : ''}`,
    (): Partial<Draft> => (message ? draft : {}),
    (kept) => change({ ...kept, type: choices.find(({ key }) => key === kept.type)?.key ?? choices[0].key }),
  );

  const clear = () => {
    change({ text: '' });
    clearDraft();
  };
  // It arrived, and only its answer did not.
  const isOut = updates.some((update) => update.id === id);
  const onOut = useEffectEvent(clear);
  useEffect(() => {
    if (isOut) onOut();
  }, [isOut]);

  const post = async () => {
    const excess = tooLong(message, most);
    if (excess) return tell(`The update is ${excess}`, 'error');
    if (!startPosting()) return;
    try {
      await EventUpdates.post({
        id,
        event_id: eventId,
        author_id: userId,
        message,
        update_type: type,
      });
      clear();
      tell(isTeams ? 'Update posted' : 'Update posted!', 'success');
      onPosted();
    } catch (error) {
      tell(messageOf(error) || 'Could not post update. Try again.', 'error');
    } finally {
      endPosting();
    }
  };

  const louder = choices.filter(({ key }) => pingsGuests(key)).map(({ label }) => `“${label}”`);
  const button = { busy: isPosting, disabled: !message || isPosting, onPress: () => void post() };
  return (
    <View style={styles.box}>
      <ChipRow
        label="Kind of update"
        options={choices}
        value={type}
        onChange={(chosen) => change({ type: chosen })}
        small={!isTeams}
        // A mouse can't swipe.
        wrap={!isTeams || hasMouse}
        bleed={isTeams && !hasMouse ? GUTTER : 0}
      />
      <Text variant="caption">
        {isHeld
          ? 'While our team checks this Yolv, guests are told in our words to look around and do what the staff say. They read yours once it is back.'
          : pingsGuests(type)
            ? 'Everybody who is going gets a ping.'
            : `On the event’s page${pingsFollowers(type) ? ', with a ping for its followers' : ''}. ${louder.join(' and ')} also ${louder.length === 1 ? 'pings' : 'ping'} everybody who is going.`}
      </Text>
      <TextField
        ref={fieldRef}
        label="Update"
        hideLabel
        multiline
        most={most}
        placeholder={
          isTeams ? 'Post a live update to attendees…' : 'Post an update to everyone at this event...'
        }
        value={text}
        onChangeText={(typed) => change({ text: typed })}
        editable={!isPosting}
        end={
          !isTeams && (
            <IconButton
              {...button}
              kind={message ? 'solid' : 'fill'}
              icon="send"
              iconSize={18}
              label="Post update"
              style={styles.send}
            />
          )
        }
      />
      {isTeams && <Button {...button} kind="small" icon="send" label="Post Update" style={styles.post} />}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: SPACING.sm },
  send: { alignSelf: 'flex-end', margin: SPACING.sm },
  post: { alignSelf: 'flex-end' },
});
