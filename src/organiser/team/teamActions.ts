/*
 * Builds tile descriptions for the team's tools; nothing opens until a tile is pressed. Rights are
 * not checked here, so callers decide who gets which tile.
 */
import { openScreen } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import type { TileAction } from '../../ui/ActionTiles';

/** Opens the scanner; after the event, the list of admitted guests. */
export const scanTicketsAction = ({ event }: EventSlotProps, isClosed: boolean): TileAction => ({
  icon: isClosed ? 'check-circle' : 'camera',
  label: isClosed ? 'See who came' : 'Scan tickets',
  onPress: () => openScreen('eventTools', { event, tab: isClosed ? 'checkin' : 'scan' }),
});

export const announceAction = ({ openSection }: EventSlotProps): TileAction => ({
  icon: 'bullhorn',
  material: true,
  label: 'Announce',
  // Where the slot gives no `openSection`, `?.` makes the tap do nothing.
  onPress: () => openSection?.('updates', { isWriting: true }),
});

/**
 * Returns an array, which callers spread straight into their list of tiles.
 */
export const eventChatActions = ({ event }: EventSlotProps): TileAction[] => [
  {
    icon: 'message-circle',
    label: 'Event Chat',
    onPress: () => openScreen('eventChat', { event }),
  },
];
