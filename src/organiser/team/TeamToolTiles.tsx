/*
 * Picks the team tools that a person's rights allow and shows them as tiles, in the order scan,
 * announce, chat. Time matters to scanning alone, which also goes away for a called-off event.
 */
import { useNow } from '../../core/hooks/useMinute';
import { isDoorClosed } from '../../data/events/eventHours';
import { isCalledOff } from '../../eventkit/eventAvailability';
import type { EventSlotProps } from '../../shell/slots';
import { ActionTiles } from '../../ui/ActionTiles';
import { announceAction, eventChatActions, scanTicketsAction } from './teamActions';

const TILE_HEIGHT = 72;

/** Tools of the event team; the host has them in `HostPanel`. */
export default function TeamToolTiles(section: EventSlotProps) {
  const { event, rights } = section;
  const isClosed = useNow((now) => isDoorClosed(event, now));
  // `false` fits because the tile exists only while the door is not closed, so its "See who came"
  // form does not occur here.
  const actions = [
    ...(rights.canScan && !isClosed && !isCalledOff(event) ? [scanTicketsAction(section, false)] : []),
    ...(rights.canPost ? [announceAction(section)] : []),
    ...(rights.isCoHost ? eventChatActions(section) : []),
  ];
  return <ActionTiles actions={actions} minHeight={TILE_HEIGHT} />;
}
