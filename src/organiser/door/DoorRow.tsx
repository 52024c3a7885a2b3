import { useNow } from '../../core/hooks/useMinute';
import { isDoorShut } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { openDoor } from '../../shell/doors';
import { Button } from '../../ui/Button';

/** The way to the door for whoever works there, and later to the list of who came. */
export default function DoorRow({ event }: { event: Event }) {
  const isShut = useNow((now) => isDoorShut(event, now));
  return (
    <Button
      wide
      kind="secondary"
      icon={isShut ? 'users' : 'camera'}
      label={isShut ? 'See who came' : 'Scan tickets at the door'}
      onPress={() => openDoor('eventTools', { event, tab: isShut ? 'checkin' : 'scan' })}
    />
  );
}
