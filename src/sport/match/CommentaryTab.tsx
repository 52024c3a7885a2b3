import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST_TYPED } from '../../core/text/limits';
import { messageOf } from '../../core/text/mask';
import { useRead } from '../../data/kit/useRead';
import type { SportMatch } from '../../data/sport/matches';
import { CommentaryManager } from '../../data/sport/sportData';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, ROW_GAP, SPACING, useRoles } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Nothing } from '../../ui/form/Nothing';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { isRunning, sidesOf } from './rounds';
import type { MatchDay, OfMatchDay } from './useMatchDay';

/** What is told of each match, minute by minute. Begins with the one that is played. */
export function CommentaryTab({ day }: OfMatchDay) {
  const { fixtures } = day;
  const all = fixtures.value ?? [];
  const [chosen, setChosen] = useState<string | null>(null);
  const match = all.find(({ id }) => id === chosen) ?? all.find(isRunning) ?? all[0];
  return (
    <ListStates
      state={fixtures.state}
      label="Fixtures"
      onRetry={fixtures.reload}
      empty={<Nothing sign="💬" line="Add fixtures first to post commentary" />}
    >
      {match && (
        <View style={styles.tab}>
          <ChipRow
            small
            label="Match"
            bleed={GUTTER}
            options={all.map((one) => ({ key: one.id, label: sidesOf(one).join(' vs ') }))}
            value={match.id}
            onChange={setChosen}
          />
          <Commentary key={match.id} day={day} match={match} />
        </View>
      )}
    </ListStates>
  );
}

/** "45+2" is the 45th; none for 0 and for what is no minute. */
const minuteOf = (typed: string) => Number.parseInt(typed, 10) || null;

function Commentary({ day: { event }, match }: { day: MatchDay; match: SportMatch }) {
  const roles = useRoles();
  const userId = useAuth().user?.id;
  const told = useRead(match.id, async () => (await CommentaryManager.list(match.id, 50, true)) ?? undefined);
  const [id, setId] = useState(newId);
  const [minute, setMinute] = useState('');
  const [text, setText] = useState('');
  const [isPosting, startPosting, endPosting] = useBusy();
  const onLine = useEffectEvent(told.reload);
  useEffect(() => {
    const renew = () => onLine();
    return CommentaryManager.subscribeToMatch(match.id, renew, renew);
  }, [match.id]);

  const send = async () => {
    const words = text.trim();
    if (!words || !userId) return;
    if (!startPosting()) return;
    try {
      await CommentaryManager.post(match.id, event.id, userId, {
        id,
        text: words,
        minute: minuteOf(minute),
        event_type: 'comment',
      });
      setId(newId());
      setText('');
      setMinute('');
      told.reload();
    } catch (error) {
      tell(messageOf(error) || 'Could not post. Try again.', 'error');
    } finally {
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
          most={MOST_TYPED.text}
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
      <Text variant="caption">Only your team reads this. Followers hear of results.</Text>
      <ListStates
        state={told.state}
        label="Commentary"
        onRetry={told.reload}
        empty="Nothing told yet. What just happened?"
      >
        {!!told.value?.length && (
          <View role="list" aria-label="Commentary">
            {told.value.map((line) => (
              <View key={line.id} role="listitem" style={[styles.line, { borderTopColor: roles.line }]}>
                {!!line.minute && (
                  <Text variant="label" color="primaryInk" style={styles.when}>
                    {`${line.minute}'`}
                  </Text>
                )}
                <Text variant="cardBody" style={styles.text}>
                  {line.text || line.body}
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
