import { useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useRoles } from '../theme';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { useBackClose } from '../ui/overlay/backStack';
import { Layered } from '../ui/overlay/Layered';
import { type OpenDoor, openDoors } from './doors';

/** Draws the sheets and screens that stand open, each inside a boundary of its own. */
export function DoorHost() {
  const open = useSyncExternalStore(openDoors.watch, openDoors.get, openDoors.get);
  return open.map((door) => (
    <ErrorBoundary key={door.id} label={door.name} inline>
      <Door door={door} />
    </ErrorBoundary>
  ));
}

function Door({ door: { id, props, Screen } }: { door: OpenDoor }) {
  const close = () => openDoors.close(id);
  return Screen ? <Screen {...props} onClose={close} /> : <OnItsWay onClose={close} />;
}

/** Until the code of a sheet is here; going back gives up on it. */
function OnItsWay({ onClose }: { onClose: () => void }) {
  const { primary } = useRoles();
  useBackClose(true, onClose);
  return (
    <Layered modal={false}>
      <View role="progressbar" aria-label="Opening" style={styles.middle}>
        <ActivityIndicator color={primary} size="large" />
      </View>
    </Layered>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
});
