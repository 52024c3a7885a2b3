import type { Event } from '../../data/records';
import { openDoor } from '../../shell/doors';
import { Button } from '../../ui/Button';

/** The way to the door for whoever works there. */
export default function DoorRow({ event }: { event: Event }) {
  return (
    <Button
      wide
      kind="secondary"
      icon="camera"
      label="Scan tickets at the door"
      onPress={() => openDoor('eventTools', { event, atDoor: true })}
    />
  );
}
