/*
 * Lists the cases that await a decision and connects each card with the queue's hook and with the
 * sheet that shows the content. The hook supplies items, outcomes and loading state and carries
 * out decisions; this component keeps what belongs to the view: how many cards are drawn, which
 * item is open, and where the focus can go.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import type { ModerationItem } from '../../data/people/moderation';
import { openEventById } from '../../shell/openEventById';
import { openProfile } from '../../shell/screens';
import { SPACING } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { ModerationCard } from './ModerationCard';
import { ReportedContentSheet } from './ReportedContentSheet';
import { moderationCaseKey, useModerationQueue } from './useModerationQueue';

/** Number of cards rendered at first, and added when the user nears the end of the list. */
const CARDS_PER_STEP = 30;

/**
 * For a type without an entry the sheet gets no onVisit and leaves out its button.
 */
const openPageByType: Record<string, (id: string) => void> = { event: openEventById, user: openProfile };

/** Reported content and content that is hidden until it has been reviewed. */
export function ModerationQueue() {
  // Views by case key, kept in a ref because registering a card must not cause a render.
  const cards = useRef(new Map<string, ViewInstance>());
  // Grows from 30 to 60, 90 and so on. The sentinel's key changes with it, so each step mounts a
  // new one that can report again.
  const [renderedCount, setRenderedCount] = useState(CARDS_PER_STEP);
  // Holds the item itself, so the sheet stays open even if the item leaves the list.
  const [openedItem, setOpenedItem] = useState<ModerationItem | null>(null);
  // The hook names the card to focus next by its key. If there is none, or that card is not drawn
  // yet, the focus is left alone.
  const { items, outcomes, isMoving, state, reload, resolveMod } = useModerationQueue((next) => {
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
        {items.slice(0, renderedCount).map((item) => {
          // The same key serves React, the outcomes and the map of views, so all three mean the
          // same case.
          const key = moderationCaseKey(item);
          return (
            <ModerationCard
              key={key}
              ref={(card) => {
                // React passes null when it detaches the ref; removing the entry then keeps the
                // map from holding unmounted cards.
                if (card) cards.current.set(key, card);
                else cards.current.delete(key);
              }}
              item={item}
              outcome={outcomes[key]}
              onOpen={() => setOpenedItem(item)}
              onDecide={(action) => void resolveMod(item, action)}
            />
          );
        })}
      </ListStates>
      {items.length > renderedCount && (
        <ListEndSentinel
          key={renderedCount}
          onNear={() => setRenderedCount(renderedCount + CARDS_PER_STEP)}
        />
      )}
      {openedItem && (
        <ReportedContentSheet
          item={openedItem}
          onClose={() => setOpenedItem(null)}
          onVisit={openPageByType[openedItem.type] && (() => openPageByType[openedItem.type](openedItem.id))}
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
