import { useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import type { ModerationItem } from '../../data/people/moderation';
import { openProfile } from '../../shell/doors';
import { openEventById } from '../../shell/openEventById';
import { SPACING } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { NearEnd } from '../../ui/NearEnd';
import { Text } from '../../ui/Text';
import { QueueCard } from './QueueCard';
import { ReportedSheet } from './ReportedSheet';
import { caseKey, useQueue } from './useQueue';

/** So many more are drawn whenever the end comes near. */
const STEP = 30;

const pages: Record<string, (id: string) => void> = { event: openEventById, user: openProfile };

/** What people complained about, and what is hidden until somebody has looked. */
export function ModerationQueue() {
  const cards = useRef(new Map<string, ViewInstance>());
  const [drawn, setDrawn] = useState(STEP);
  const [opened, setOpened] = useState<ModerationItem | null>(null);
  const { items, outcomes, isMoving, state, reload, resolveMod } = useQueue((next) => {
    if (next) cards.current.get(next)?.focus();
  });
  return (
    <View
      role="region"
      aria-label="Moderation queue"
      style={[styles.list, { pointerEvents: isMoving ? 'none' : 'auto' }]}
    >
      <View style={styles.head}>
        <Text variant="heading" style={styles.title}>
          MODERATION QUEUE
        </Text>
        <IconButton
          kind="plain"
          icon="refresh-cw"
          iconSize={18}
          label="Read the queue again"
          busy={state === 'loading'}
          onPress={reload}
        />
      </View>
      <ListStates
        state={state}
        label="The moderation queue is"
        onRetry={reload}
        empty="Nothing hidden — queue is clear. ✅"
      >
        {items.slice(0, drawn).map((item) => {
          const key = caseKey(item);
          return (
            <QueueCard
              key={key}
              ref={(card) => {
                if (card) cards.current.set(key, card);
                else cards.current.delete(key);
              }}
              item={item}
              outcome={outcomes[key]}
              onOpen={() => setOpened(item)}
              onDecide={(action) => void resolveMod(item, action)}
            />
          );
        })}
      </ListStates>
      {items.length > drawn && <NearEnd key={drawn} onNear={() => setDrawn(drawn + STEP)} />}
      {opened && (
        <ReportedSheet
          item={opened}
          onClose={() => setOpened(null)}
          onVisit={pages[opened.type] && (() => pages[opened.type](opened.id))}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1 },
});
