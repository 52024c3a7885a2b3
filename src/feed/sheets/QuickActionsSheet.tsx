import { View } from 'react-native';
import { cardTitle } from '../../eventkit/card/cardText';
import type { CardEvent, CardHandlers, CardState, CardViewerState } from '../../eventkit/card/props';
import { ReactPicker } from '../../ui/effects/ReactPicker';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';

interface QuickActionsProps
  extends Pick<CardViewerState, 'isVibed' | 'isSaved' | 'userReaction'>,
    Pick<CardState, 'isRoute'>,
    Pick<
      CardHandlers,
      'onReact' | 'onVibe' | 'onBookmark' | 'onRsvpEvent' | 'onShare' | 'onToggleRoute' | 'onSelectEvent'
    > {
  event: CardEvent;
  userId: string | null;
  onClose: () => void;
}

/** Shows all actions for an event in a bottom sheet. */
export default function QuickActionsSheet({ event, userId, onClose, ...card }: QuickActionsProps) {
  const rows = [
    { icon: 'zap', title: card.isVibed ? 'Remove Voru' : 'Voru it ⚡', act: () => card.onVibe(event.id) },
    { icon: 'bookmark', title: card.isSaved ? 'Unsave' : 'Save', act: () => card.onBookmark(event.id) },
    ...(userId && event.author_id === userId
      ? []
      : [{ icon: 'check-circle', title: 'RSVP', act: () => card.onRsvpEvent(event) }]),
    { icon: 'share-2', title: 'Share', act: () => card.onShare(event) },
    card.isRoute
      ? { icon: 'minus-circle', title: 'Remove from Journey', act: () => card.onToggleRoute(event) }
      : { icon: 'plus-circle', title: 'Add to Journey', act: () => card.onToggleRoute(event) },
    { icon: 'info', title: 'View Details', act: () => card.onSelectEvent(event) },
    { icon: 'x', title: 'Cancel' },
  ];
  return (
    <Sheet title={cardTitle(event)} closeButton={false} padded={false} onClose={onClose}>
      <ReactPicker
        visible
        idle={false}
        userReaction={card.userReaction}
        onReact={(key) => {
          card.onReact(event.id, key);
          onClose();
        }}
      />
      <View style={{ paddingHorizontal: 20, paddingTop: 8 }}>
        {rows.map(({ icon, title, act }) => (
          <ListRow
            key={title}
            icon={icon}
            title={title}
            chevron={false}
            color={act ? undefined : 'muted'}
            onPress={() => {
              onClose();
              act?.();
            }}
          />
        ))}
      </View>
    </Sheet>
  );
}
