import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';
import { excessLengthText, MAX_INPUT_LENGTHS } from '../../core/text/limits';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { EventUpdates } from '../../data/events/night/eventUpdates';
import { GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useWindow } from '../../ui/useWindow';
import { useStoredEvent } from '../eventStore';
import {
  notifiesFollowers,
  notifiesGuests,
  PAGE_UPDATE_OPTIONS,
  SUSPENDED_UPDATE_OPTIONS,
  TEAM_UPDATE_OPTIONS,
  type UpdateType,
} from './updateTypes';

/** Maximum length of an update from the event page. */
const MAX_UPDATE_LENGTH = 280;

interface UpdateComposerProps {
  fieldRef?: RefObject<TextInputInstance | null>;
  eventId: string;
  userId: string;
  /** True in the organiser's tools, which offer other types of updates than the event page. */
  isInOrganiserTools?: boolean;
  /** Updates that are already published. */
  updates: readonly { id: string }[];
  onPosted: () => void;
}

interface UpdateDraft {
  /** Changes with every edit. Resending the same draft, even after a restart, can't create a duplicate. */
  id: string;
  text: string;
  type: UpdateType;
}

/** Lets the team post an update. The draft is saved until it is published. */
export function UpdateComposer({
  fieldRef,
  eventId,
  userId,
  isInOrganiserTools = false,
  updates,
  onPosted,
}: UpdateComposerProps) {
  const maxLength = isInOrganiserTools ? MAX_INPUT_LENGTHS.text : MAX_UPDATE_LENGTH;
  const isSuspended = !!useStoredEvent(eventId)?.auto_hidden;
  const choices = isSuspended
    ? SUSPENDED_UPDATE_OPTIONS
    : isInOrganiserTools
      ? TEAM_UPDATE_OPTIONS
      : PAGE_UPDATE_OPTIONS;
  const [draft, setDraft] = useState<UpdateDraft>(() => ({ id: newId(), text: '', type: choices[0].key }));
  const [isPosting, startPosting, endPosting] = useBusy();
  const { id, text } = draft;
  const { key: type } = choices.find(({ key }) => key === draft.type) ?? choices[0];
  const message = text.trim();
  const { hasSheetCards: hasMouse } = useWindow();
  const change = (changed: Partial<UpdateDraft>) => setDraft((now) => ({ ...now, id: newId(), ...changed }));
  const { clearDraft } = useDraft(
    `draft:update:${userId}:${eventId}${isInOrganiserTools ? ':team' : ''}`,
    (): Partial<UpdateDraft> => (message ? draft : {}),
    (savedDraft) =>
      change({
        ...savedDraft,
        type: choices.find(({ key }) => key === savedDraft.type)?.key ?? choices[0].key,
      }),
  );

  const clear = () => {
    change({ text: '' });
    clearDraft();
  };
  // The update was stored although its response was lost.
  const isPublished = updates.some((update) => update.id === id);
  const onPublished = useEffectEvent(clear);
  useEffect(() => {
    if (isPublished) onPublished();
  }, [isPublished]);

  const post = async () => {
    const excess = excessLengthText(message, maxLength);
    if (excess) return showToast(`The update is ${excess}`, 'error');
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
      showToast(isInOrganiserTools ? 'Update posted' : 'Update posted!', 'success');
      onPosted();
    } catch (error) {
      showToast(messageOf(error) || 'Could not post update. Try again.', 'error');
    } finally {
      endPosting();
    }
  };

  const notifyingLabels = choices.filter(({ key }) => notifiesGuests(key)).map(({ label }) => `“${label}”`);
  const button = { busy: isPosting, disabled: !message || isPosting, onPress: () => void post() };
  return (
    <View style={styles.box}>
      <ChipRow
        label="Kind of update"
        options={choices}
        value={type}
        onChange={(selectedType) => change({ type: selectedType })}
        small={!isInOrganiserTools}
        // Mouse users can't swipe, so wrap the options.
        wrap={!isInOrganiserTools || hasMouse}
        bleed={isInOrganiserTools && !hasMouse ? GUTTER : 0}
      />
      <Text variant="caption">
        {isSuspended
          ? 'While our team checks this Yolv, guests get our standard message: look around and do what the staff say. They can read yours once the Yolv is back.'
          : notifiesGuests(type)
            ? 'Everybody who is going gets a ping.'
            : `On the event’s page${notifiesFollowers(type) ? ', with a ping for its followers' : ''}. ${notifyingLabels.join(' and ')} also ${notifyingLabels.length === 1 ? 'pings' : 'ping'} everybody who is going.`}
      </Text>
      <TextField
        ref={fieldRef}
        label="Update"
        hideLabel
        multiline
        characterLimit={maxLength}
        placeholder={
          isInOrganiserTools
            ? 'Post a live update to attendees…'
            : 'Post an update to everyone at this event...'
        }
        value={text}
        onChangeText={(value) => change({ text: value })}
        editable={!isPosting}
        end={
          !isInOrganiserTools && (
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
      {isInOrganiserTools && (
        <Button {...button} kind="small" icon="send" label="Post Update" style={styles.post} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: SPACING.sm },
  send: { alignSelf: 'flex-end', margin: SPACING.sm },
  post: { alignSelf: 'flex-end' },
});
