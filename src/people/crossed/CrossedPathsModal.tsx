import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { CheckInManager } from '../../data/events/door/checkInManager';
import { useRead } from '../../data/kit/useRead';
import { HIDDEN_NAMES_TEXTS, useHiddenNamesReason } from '../../eventkit/useHiddenNamesReason';
import { useIdentity } from '../../shell/identity/useIdentity';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { useBlockChanges } from '../person/useBlockChanges';
import { CrossedPathRow } from './CrossedPathRow';

const PAGE_SIZE = 50;
/** Maximum number of people that `get_crossed_paths` returns. */
const MAX_PEOPLE = 500;

/**
 * People who attended the same events, most frequent first. It doesn't use `usePages`, because each request
 * counts all meetings again: a further page would cost as much as the whole list.
 */
export default function CrossedPathsModal({ onClose }: ScreenProps<'crossedPaths'>) {
  const userId = useAuth().user?.id;
  const { applyProfilePrivacy } = useIdentity();
  const now = useMinute();
  const [limit, setLimit] = useState(PAGE_SIZE);
  const { state, value, reload } = useRead(
    userId ?? '',
    async () => {
      if (!userId) openSignIn();
      const crossedPaths = await CheckInManager.getCrossedPaths(userId, { limit });
      return crossedPaths && { met: crossedPaths, isWhole: crossedPaths.length < limit };
    },
    `${limit}`,
  );
  useBlockChanges(reload);
  const reason = useHiddenNamesReason(userId ?? null);
  const friendsOnlyText = (reason === 'incognito' || reason === 'newcomer') && HIDDEN_NAMES_TEXTS[reason];

  const people = (value?.met ?? []).flatMap((entry) => applyProfilePrivacy(entry, entry.id) ?? []);
  return (
    <Sheet
      kind="full"
      title="Crossed Paths"
      caption="People you keep touching down with"
      actions={
        state !== 'loading' && <IconButton kind="plain" icon="refresh-cw" label="Refresh" onPress={reload} />
      }
      onClose={onClose}
    >
      {state === 'error' && !value ? (
        <ErrorState
          title="Your crossed paths could not be loaded"
          message="Check your connection and try again."
          onRetry={reload}
        />
      ) : (
        <View style={styles.page}>
          {people.length > 0 && (
            <Text variant="caption">
              {people.length}
              {!value?.isWhole && '+'} {people.length === 1 ? 'Raroz crosses' : 'Ravazu cross'} your path ·
              most → least
            </Text>
          )}
          {people.length > 0 && friendsOnlyText && <Text variant="caption">{friendsOnlyText}</Text>}
          <ListStates
            state={state}
            label="Crossed paths"
            onRetry={reload}
            skeleton={
              <View style={styles.page}>
                <Text variant="caption">Tracing your footprints…</Text>
                <SkeletonRows count={6} avatar={40} />
              </View>
            }
            empty={
              <EmptyState
                icon="users"
                title="No crossed paths yet"
                message={
                  friendsOnlyText ||
                  'Touch Down at more Zuzez and the Ravazu you keep running into will show up here — ranked from who you cross most to least.'
                }
              />
            }
          >
            {people.length > 0 && (
              <View role="list" aria-label="Crossed paths" style={styles.list}>
                {people.map((entry, index) => (
                  <CrossedPathRow key={entry.id} entry={entry} index={index} now={now} />
                ))}
              </View>
            )}
            {state === 'ready' && !value?.isWhole && limit < MAX_PEOPLE && (
              <ListEndSentinel key={limit} onNear={() => setLimit(limit + PAGE_SIZE)} />
            )}
          </ListStates>
        </View>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md, paddingTop: SPACING.sm },
  list: { gap: SPACING.sm },
});
