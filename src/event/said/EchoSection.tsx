/*
 * Shows an event's echoes as threads, with pills for the order above them and a field for writing
 * below. useEchoes supplies the read list, what the viewer wrote here and the order asked for;
 * taps on an EchoItem come back by id and are passed on to list or writing. A reply takes two
 * steps: onReply sets the target and focuses the field, then sending posts the text with that
 * target. When the event is off, echoes can still be read, but replying and writing are gone.
 */
import { useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useSteady } from '../../core/hooks/useSteady';
import { ageOf } from '../../core/time/ago';
import type { Echo } from '../../data/events/night/echoes';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';
import { openWrittenMenu } from '../../eventkit/writtenMenu';
import { openSignIn } from '../../shell/doors';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Pill } from '../../ui/Pill';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { EchoItem } from './EchoItem';
import { EchoSkeleton } from './EchoSkeleton';
import { ECHO_RANK_BADGES } from './threads';
import { useEchoes } from './useEchoes';
import { WriteRow } from './WriteRow';

interface Props {
  event: Event;
  userId: string | null;
  /** For where a guest comes back to after signing in. */
  onAuthRequired?: () => void;
  /** Opened by its button: it stands open, and has its place alone. */
  isAsked?: boolean;
}

/**
 * Characters the field takes, handed down through WriteRow as maxLength.
 */
const MOST = 280;
const NOTHING = 'No echoes yet. Be the first.';

/** What people say about an event, in threads. */
export default function EchoSection({ event, userId, onAuthRequired = openSignIn, isAsked }: Props) {
  const roles = useRoles();
  // An evening long the page may stand open.
  const now = useMinute().getTime();
  // Null while the event is off, since WriteRow isn't drawn then; hence the optional call when
  // onReply focuses it.
  const field = useRef<TextInputInstance>(null);
  const { list, writing, threads, total, isWhole, order, hasFailed, sort, showMore } = useEchoes(
    event.id,
    userId,
  );
  // Until everything is read, the event's own number may be the better one: with echo_count 120
  // and 30 read, the title says 120. Once all is read, total wins even when it is lower, say 3
  // shown out of 5. An echo just written here can push total above echo_count, which the max
  // covers.
  const count = isWhole ? total : Math.max(event.echo_count ?? 0, total);
  const { onLike, onReply, onRetry, onMenu } = useSteady({
    // A guest is sent to sign in, and nothing is toggled.
    onLike: (id: string) => void (userId ? list.toggle(id) : onAuthRequired()),
    onReply(id: string, name: string) {
      writing.answer({ id, name });
      field.current?.focus();
    },
    // The item hands over only its id; the text and the target to send again are in
    // writing.written. If it has left that list, nothing happens.
    onRetry(id: string) {
      const one = writing.written.find((written) => written.id === id);
      if (one) writing.retry(one);
    },
    onMenu({ id, profiles }: Echo) {
      // Both are needed: useEchoes adds whatever is in written but not in the read list, so after
      // a reload alone a deleted echo of one's own would still stand there.
      const onGone = () => {
        writing.forget(id);
        list.reload();
      };
      void openWrittenMenu({ kind: 'echo', id, event, userId, isMine: !!profiles?.is_mine, onGone });
    },
  });
  // Undefined for other people's echoes and for stored ones, so only 'waiting' and 'failed' reach
  // the item.
  const stateOf = (id: string) => {
    const state = writing.written.find((written) => written.id === id)?.state;
    return state === 'stored' ? undefined : state;
  };
  const { to } = writing;
  const isClosed = isOff(event);
  // Stands after all the hooks, so that their order is the same in every render.
  if (isClosed && !count) return null;

  // With total above 0 the list counts as 'ready', so a failed read never hides echoes that are
  // already there; an error line joins them when the order asked for couldn't be read. Within a
  // thread, depth 0 is the top echo, which alone can get a rank badge. A guest's send leads to
  // signing in only if the text isn't blank.
  return (
    <Section
      title={count ? `Echoes (${count})` : 'Echoes'}
      icon="message-square"
      invitation={NOTHING}
      isUsed={count > 0 || !!writing.text}
      isAsked={isAsked}
      state={list.state}
      onRetry={list.reload}
      end={
        count > 1 && (
          <View role="group" aria-label="Order" style={styles.orders}>
            <Pill small soft label="Top" selected={order === 'top'} onPress={() => sort('top')} />
            <Pill small soft label="New" selected={order === 'new'} onPress={() => sort('new')} />
          </View>
        )
      }
    >
      <View style={styles.list}>
        {hasFailed && total > 0 && <InlineError title="Echoes unavailable" onRetry={list.reload} />}
        <ListStates
          state={total > 0 ? 'ready' : list.state}
          empty={NOTHING}
          label="Echoes"
          onRetry={list.reload}
          skeleton={<EchoSkeleton />}
        >
          {threads.map(({ top, replies }, at) =>
            [{ echo: top, to: undefined }, ...replies].map(({ echo, to: name }, depth) => (
              <EchoItem
                key={echo.id}
                echo={echo}
                age={ageOf(echo.created_at, now)}
                rank={depth ? undefined : ECHO_RANK_BADGES[at]}
                likes={list.count(echo.id)}
                isLiked={list.isOn(echo.id)}
                isReply={depth > 0}
                replyingToName={name}
                sending={stateOf(echo.id)}
                onLike={onLike}
                onReply={isClosed ? undefined : onReply}
                onRetry={onRetry}
                onMenu={onMenu}
              />
            )),
          )}
        </ListStates>
      </View>
      {showMore && <Button kind="ghost" label="Show more" onPress={showMore} />}
      {to && !isClosed && (
        <View style={styles.answer}>
          <Text variant="caption" numberOfLines={1} style={styles.name}>
            ↩ Replying to @{to.name}
          </Text>
          <IconButton
            kind="plain"
            icon="x"
            label="Don't reply"
            iconSize={16}
            color={roles.muted}
            onPress={() => writing.answer(null)}
          />
        </View>
      )}
      {!isClosed && (
        <WriteRow
          ref={field}
          label="Write an Echo"
          placeholder={to ? `Reply to @${to.name}...` : 'Drop an Echo...'}
          most={MOST}
          text={writing.text}
          isSending={writing.isSending}
          onChange={writing.type}
          onSend={() => (userId ? writing.post() : writing.text.trim() && onAuthRequired())}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  orders: { flexDirection: 'row', gap: SPACING.sm },
  list: { marginBottom: SPACING.sm },
  answer: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingLeft: GUTTER },
  name: { flex: 1 },
});
