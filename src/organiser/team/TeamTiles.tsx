/*
 * Builds the tiles for a team member from their rights: scanning, announcing and chat hang on
 * separate rights, and scanning also needs an event that is neither shut nor called off.
 */
import { useNow } from '../../core/hooks/useMinute';
import { isDoorShut } from '../../data/events/eventHours';
import { isCalledOff } from '../../eventkit/isOff';
import type { EventSection } from '../../shell/slots';
import { ActionTiles } from '../../ui/ActionTiles';
import { announce, eventChat, scanTickets } from './teamActions';

const TILE_HEIGHT = 72;

/** The tools of the organiser's team; the organiser has them in `HostPanel`. */
export default function TeamTiles(section: EventSection) {
  const { event, rights } = section;
  const isShut = useNow((now) => isDoorShut(event, now));
  // Tile order is the order here. A condition that fails spreads an empty array and leaves no gap.
  const actions = [
    ...(rights.canScan && !isShut && !isCalledOff(event) ? [scanTickets(section, false)] : []),
    ...(rights.canPost ? [announce(section)] : []),
    ...(rights.isCoHost ? eventChat(section) : []),
  ];
  return <ActionTiles actions={actions} minHeight={TILE_HEIGHT} />;
}
