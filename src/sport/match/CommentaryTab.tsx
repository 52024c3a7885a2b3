/*
 * Shows the commentary of one chosen match and lets a signed-in user add to it. CommentaryTab
 * takes the fixtures from the shared match day state and settles which match is shown;
 * MatchCommentary then reads that match's entries, subscribes to its changes and posts new ones.
 * Both a finished post and a change notice lead back to the same reload, so the list is read again
 * from the data layer and not patched locally. The draft minute, the draft text and the entry id
 * live in MatchCommentary, which is keyed by match id, so switching matches starts with an empty
 * form.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { newId } from '../../core/text/ids';
import { MAX_INPUT_LENGTHS } from '../../core/text/limits';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import type { SportMatch } from '../../data/sport/matches';
import { CommentaryManager } from '../../data/sport/sportData';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { isMatchRunning, sideNamesOf } from './matchRounds';
import type { MatchDayState, MatchDayTabProps } from './useMatchDay';

/** Minute-by-minute commentary of each match, starting with the running one. */
export function CommentaryTab({ day }: MatchDayTabProps) {
  const { fixtures } = day;
  const all = fixtures.value ?? [];
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // The fallbacks run in order: the user's choice, then a running match, then the first one.
  // Without a choice the tab can move to another match when the fixtures reload and a different
  // one is running. A chosen id that is no longer in the list falls through in the same way, and
  // an empty list leaves this undefined, so nothing is drawn below.
  const match = all.find(({ id }) => id === selectedId) ?? all.find(isMatchRunning) ?? all[0];
  return (
    <ListStates
      state={fixtures.state}
      label="Fixtures"
      onRetry={fixtures.reload}
      empty={<EmptyListMessage emoji="💬" message="Add fixtures first to post commentary" />}
    >
      {match && (
        <View style={styles.tab}>
          <ChipRow
            small
            label="Match"
            bleed={GUTTER}
            options={all.map((optionMatch) => ({
              key: optionMatch.id,
              label: sideNamesOf(optionMatch).join(' vs '),
            }))}
            value={match.id}
            onChange={setSelectedId}
          />
          <MatchCommentary key={match.id} day={day} match={match} />
        </View>
      )}
    </ListStates>
  );
}

/** Parses a match minute: "45+2" becomes 45. Returns null for 0 and invalid input. */
const parseMinute = (input: string) => Number.parseInt(input, 10) || null;

/**
 * Relies on the key set by the parent: the match id is fixed for the lifetime of one instance, so
 * a draft can't end up under another match.
 */
function MatchCommentary({ day: { event }, match }: { day: MatchDayState; match: SportMatch }) {
  const colors = useColors();
  const userId = useAuth().user?.id;
  // A null list is passed on as undefined, which keeps it apart from an empty array, the result
  // for a match without entries.
  const entries = useRead(
    match.id,
    async () => (await CommentaryManager.list(match.id, 50, true)) ?? undefined,
  );
  // The id is made before sending and stays the same until a post succeeds, so a retry after an
  // error sends the same id again and not a second one.
  const [id, setId] = useState(newId);
  const [minute, setMinute] = useState('');
  const [text, setText] = useState('');
  const [isPosting, startPosting, endPosting] = useBusy();
  // Gives the effect below the current reload function without listing it as a dependency;
  // otherwise a new function identity would end and reopen the subscription.
  const onNewEntry = useEffectEvent(entries.reload);
  useEffect(() => {
    // The wrapper drops whatever arguments the subscription passes, and it serves as both
    // callbacks, so either of them leads to a full reload.
    const refetch = () => onNewEntry();
    return CommentaryManager.subscribeToMatch(match.id, refetch, refetch);
  }, [match.id]);

  const send = async () => {
    const trimmedText = text.trim();
    // The button is disabled for blank text, but the keyboard's send key calls this function
    // directly, so the check is needed here too.
    if (!trimmedText || !userId) return;
    // Stops a second send while the first is still running, for example when the send key is
    // pressed twice.
    if (!startPosting()) return;
    try {
      await CommentaryManager.post(match.id, event.id, userId, {
        id,
        text: trimmedText,
        minute: parseMinute(minute),
        event_type: 'comment',
      });
      // The form is cleared after the await, so a failed post keeps the id, text and minute for
      // another try.
      setId(newId());
      setText('');
      setMinute('');
      entries.reload();
    } catch (error) {
      showToast(messageOf(error) || 'Could not post. Try again.', 'error');
    } finally {
      // Runs after success and failure alike; without it the form would stay busy after an error.
      endPosting();
    }
  };

  return (
    <>
      <View style={styles.writing}>
        <TextField
          hideLabel
          label="Minute"
          placeholder="Min"
          keyboardType="number-pad"
          value={minute}
          onChangeText={setMinute}
          style={styles.minute}
        />
        <TextField
          hideLabel
          label="Commentary"
          placeholder={`Commentary for ${match.home_team?.name ?? 'match'}…`}
          characterLimit={MAX_INPUT_LENGTHS.text}
          value={text}
          onChangeText={setText}
          onSubmitEditing={() => void send()}
          submitBehavior="submit"
          returnKeyType="send"
          style={styles.text}
        />
        <IconButton
          kind={text.trim() ? 'solid' : 'fill'}
          icon="send"
          label="Post commentary"
          busy={isPosting}
          disabled={!text.trim()}
          onPress={() => void send()}
        />
      </View>
      <Text variant="caption">Only your team reads this. Followers are notified of results.</Text>
      <ListStates
        state={entries.state}
        label="Commentary"
        onRetry={entries.reload}
        empty="No commentary yet. What just happened?"
      >
        {!!entries.value?.length && (
          <View role="list" aria-label="Commentary">
            {entries.value.map((entry) => (
              <View key={entry.id} role="listitem" style={[styles.line, { borderTopColor: colors.line }]}>
                {!!entry.minute && (
                  <Text variant="label" color="primaryInk" style={styles.when}>
                    {`${entry.minute}'`}
                  </Text>
                )}
                <Text variant="cardBody" style={styles.text}>
                  {entry.text || entry.body}
                </Text>
              </View>
            ))}
          </View>
        )}
      </ListStates>
    </>
  );
}

const styles = StyleSheet.create({
  tab: { gap: ROW_GAP, paddingTop: SPACING.sm },
  writing: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  minute: { width: 72 },
  text: { flex: 1, minWidth: 0 },
  line: { flexDirection: 'row', gap: SPACING.sm, paddingVertical: 10, borderTopWidth: 1 },
  when: { width: 34, lineHeight: 20 },
});
