import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../core/hooks/useBusy';
import { useDraft } from '../core/hooks/useDraft';
import { showToast } from '../core/toast';
import { type NewNowPlaying, NowPlaying } from '../data/events/night/nowPlaying';
import { useRead } from '../data/kit/useRead';
import { NotificationService } from '../data/notifications/notificationService';
import type { ScreenProps } from '../shell/screens';
import { ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { ListStates } from '../ui/ListStates';
import { Sheet } from '../ui/overlay/Sheet';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { ActPicker } from './ActPicker';

/** Lets the organizer set the current act from the line-up or as free text. */
export default function SetNowPlayingModal({ event, onClose }: ScreenProps<'setNowPlaying'>) {
  const colors = useColors();
  const current = useRead(event.id, () => NowPlaying.read(event.id));
  const acts = useRead(event.id, () => NowPlaying.choices(event));
  const [isBusy, startWork, endWork] = useBusy();
  const [isTyping, setTyping] = useState(false);
  const [artist, setArtist] = useState('');
  const [song, setSong] = useState('');

  const { clearDraft } = useDraft(
    `draft:nowPlaying:${event.id}`,
    () => ({ artist, song }),
    (draft: { artist?: string; song?: string }) => {
      setArtist(draft.artist ?? '');
      setSong(draft.song ?? '');
      setTyping(true);
    },
  );

  const setNowPlaying = async (entry: NewNowPlaying) => {
    if (!startWork()) return;
    const id = await NowPlaying.set(event.id, entry);
    endWork();
    if (!id) return showToast('Could not set who is playing. Try again.', 'error');
    clearDraft();
    void NotificationService.notifyNowPlaying(id);
    onClose();
  };
  const clearNowPlaying = async (id: string) => {
    if (!startWork()) return;
    const isEnded = await NowPlaying.end(id);
    endWork();
    if (isEnded) current.change(() => null);
    else showToast('Could not clear what is playing. Try again.', 'error');
  };

  const isEmpty = acts.state === 'ready' && !acts.value?.length;
  return (
    <Sheet title="🎵 Set Now Playing" onClose={onClose}>
      <View style={styles.content}>
        {current.value && (
          <View style={[styles.current, { backgroundColor: colors.soft(colors.primary) }]}>
            <View style={styles.words}>
              <Text variant="over" color="primaryInk">
                NOW PLAYING
              </Text>
              <Text variant="row">{current.value.artist_name}</Text>
              {!!current.value.song_title && <Text variant="caption">{current.value.song_title}</Text>}
            </View>
            <Button
              kind="small"
              label="Clear"
              accessibilityLabel="Clear what is playing"
              disabled={isBusy}
              onPress={() => current.value && void clearNowPlaying(current.value.id)}
            />
          </View>
        )}
        <Button
          kind="ghost"
          icon={isTyping ? 'chevron-up' : 'edit-2'}
          label={isTyping ? 'Hide manual entry' : 'Enter manually'}
          onPress={() => setTyping(!isTyping)}
          style={styles.toggle}
        />
        {isTyping && (
          <View style={styles.form}>
            <TextField
              hideLabel
              label="Artist / performer name"
              placeholder="Artist / performer name"
              value={artist}
              onChangeText={setArtist}
              maxLength={MAX_NAME_LENGTH}
            />
            <TextField
              hideLabel
              label="Song title (optional)"
              placeholder="Song title (optional)"
              value={song}
              onChangeText={setSong}
              maxLength={MAX_NAME_LENGTH}
            />
            <Button
              wide
              label="Set Now Playing"
              busy={isBusy}
              disabled={!artist.trim()}
              onPress={() =>
                void setNowPlaying({ artist_name: artist.trim(), song_title: song.trim() || undefined })
              }
            />
          </View>
        )}
        {!(isEmpty && isTyping) && (
          <ListStates
            state={acts.state}
            label="Lineup"
            onRetry={acts.reload}
            empty="No lineup added yet. Use manual entry above."
          >
            {!!acts.value?.length && (
              <ActPicker acts={acts.value} isBusy={isBusy} onChoose={(entry) => void setNowPlaying(entry)} />
            )}
          </ListStates>
        )}
      </View>
    </Sheet>
  );
}

/** Maximum length in the database. */
const MAX_NAME_LENGTH = 200;

const styles = StyleSheet.create({
  content: { gap: ROW_GAP, paddingBottom: SPACING.lg },
  current: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: 14,
    padding: SPACING.md,
  },
  words: { flex: 1, minWidth: 0 },
  toggle: { alignSelf: 'flex-start' },
  form: { gap: ROW_GAP },
});
