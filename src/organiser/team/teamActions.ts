import { openDoor } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import type { Action } from '../../ui/ActionTiles';

/** The scanner, and after the event the list of who came. */
export const scanTickets = ({ event }: EventSection, isShut: boolean): Action => ({
  icon: isShut ? 'check-circle' : 'camera',
  label: isShut ? 'See who came' : 'Scan tickets',
  onPress: () => openDoor('eventTools', { event, tab: isShut ? 'checkin' : 'scan' }),
});

export const announce = ({ openSection }: EventSection): Action => ({
  icon: 'bullhorn',
  material: true,
  label: 'Announce',
  onPress: () => openSection?.('updates', { isWriting: true }),
});

export const eventChat = ({ event }: EventSection): Action[] => [
  {
    icon: 'message-circle',
    label: 'Event Chat',
    onPress: () => openDoor('eventChat', { event }),
  },
];
