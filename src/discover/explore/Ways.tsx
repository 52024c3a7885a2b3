import { LAUNCH_MINIMAL } from '../../core/settings/features';
import { openDoor, openSignIn } from '../../shell/doors';
import { Pill } from '../../ui/Pill';
import { Pointer, PointerPanel } from './Pointer';
import { AppUpgrades } from './sections/AppUpgrades';

/** Leads to the best of every talent, once there is such a place. */
export const TalentPill = () => (
  <Pill
    icon="award"
    label="Rovor"
    accessibilityLabel="Open Talent Rovor leaderboard"
    onPress={() => openDoor('talentBoard', {})}
  />
);

export const WayToMap = () => (
  <PointerPanel>
    <Pointer
      icon="map"
      title="Events near you"
      line="Find Zuzez by distance, category & crew · map on mobile"
      end="navigation"
      onPress={() => openDoor('scout', {})}
    />
  </PointerPanel>
);

export const WaysToPeople = () => (
  <PointerPanel>
    <Pointer
      icon="users"
      title="Find Ravazu"
      line="Search & connect"
      onPress={() => openDoor('directory', {})}
    />
    <Pointer
      icon="clock"
      title="Who Was There"
      line="Find by time & place"
      onPress={() => openDoor('whoWasThere', {})}
    />
  </PointerPanel>
);

/** The page's end: helpers, the app's news and lessons, and for guests the way in. */
export const WaysOn = ({ isGuest }: { isGuest: boolean }) => (
  <PointerPanel>
    <Pointer
      icon="truck"
      title={LAUNCH_MINIMAL ? 'Yolv services' : 'Yolv services · live'}
      line={`Bakkie hire · Muscle · Event logistics${LAUNCH_MINIMAL ? '' : '. Reliable Ravazu active near you.'}`}
      end="arrow-right"
      onPress={() => openDoor('services', {})}
    />
    <AppUpgrades />
    <Pointer
      icon="book-open"
      title="App tutorials"
      line="Learn every feature · Master Dav Orozo"
      onPress={() => openDoor('tutorials', { keepsFilter: true })}
    />
    {isGuest && (
      <Pointer
        icon="user-plus"
        title="Join Dav Orozo"
        line="Post events, vibe, react & connect with creators"
        onPress={() => openSignIn()}
      />
    )}
  </PointerPanel>
);
