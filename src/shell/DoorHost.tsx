import { Activity, useLayoutEffect, useSyncExternalStore } from 'react';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { useBackClose } from '../ui/overlay/backStack';
import { Layered } from '../ui/overlay/Layered';
import { layers } from '../ui/overlay/layers';
import { PageContext, restingPages } from '../ui/overlay/resting';
import { Sheet } from '../ui/overlay/Sheet';
import { isPage, type OpenDoor, openDoors } from './doors';
import { OnItsWay } from './OnItsWay';

/** Draws the sheets and screens that stand open, each inside a boundary of its own. */
export function DoorHost() {
  const open = useSyncExternalStore(openDoors.watch, openDoors.get, openDoors.get);
  return open.map((door) =>
    isPage(door.name) ? <PageDoor key={door.id} door={door} /> : <Door key={door.id} door={door} />,
  );
}

/** One of many that may lie over each other: deep in the stack it keeps its place and runs nothing. */
function PageDoor({ door }: { door: OpenDoor }) {
  const { id } = door;
  const resting = useSyncExternalStore(layers.watch, restingPages.get, restingPages.get);
  useLayoutEffect(() => () => restingPages.close(id), [id]);
  return (
    <Activity mode={resting.has(id) ? 'hidden' : 'visible'}>
      <PageContext value={id}>
        <Door door={door} />
      </PageContext>
    </Activity>
  );
}

function Door({ door: { id, props, Screen } }: { door: OpenDoor }) {
  const close = () => openDoors.close(id);
  if (!Screen) return <CodeOnItsWay onClose={close} />;
  return (
    <ErrorBoundary
      label="This page"
      around={(fallback) => (
        <Sheet title="Something went wrong" onClose={close}>
          {fallback}
        </Sheet>
      )}
    >
      <Screen {...props} onClose={close} />
    </ErrorBoundary>
  );
}

/** Until the code of a sheet is here; going back gives up on it. */
function CodeOnItsWay({ onClose }: { onClose: () => void }) {
  useBackClose(true, onClose);
  return <OnItsWay around={(sign) => <Layered modal={false}>{sign}</Layered>} />;
}
