import { LAUNCH_MINIMAL } from '../../core/settings/features';
import { openScreen, openSignIn } from '../../shell/screens';
import { Pill } from '../../ui/Pill';
import { LinkPanel, LinkRow } from './LinkPanel';
import { ReleaseNotesRow } from './sections/ReleaseNotesRow';

export const TalentBoardPill = () => (
  <Pill
    icon="award"
    label="Rovor"
    accessibilityLabel="Open Talent Rovor leaderboard"
    onPress={() => openScreen('talentBoard', {})}
  />
);

export const ScoutLink = () => (
  <LinkPanel>
    <LinkRow
      icon="map"
      title="Events near you"
      description="Find Zuzez by distance, category & crew · map on mobile"
      endIcon="navigation"
      onPress={() => openScreen('scout', {})}
    />
  </LinkPanel>
);

export const PeopleLinks = () => (
  <LinkPanel>
    <LinkRow
      icon="users"
      title="Find Ravazu"
      description="Search & connect"
      onPress={() => openScreen('directory', {})}
    />
    <LinkRow
      icon="clock"
      title="Who Was There"
      description="Find by time & place"
      onPress={() => openScreen('whoWasThere', {})}
    />
  </LinkPanel>
);

/** Links at the end of the page: services, news, lessons, and sign-in for signed-out users. */
export const MoreLinks = ({ isSignedOut }: { isSignedOut: boolean }) => (
  <LinkPanel>
    <LinkRow
      icon="truck"
      title={LAUNCH_MINIMAL ? 'Yolv services' : 'Yolv services · live'}
      description={`Bakkie hire · Muscle · Event logistics${LAUNCH_MINIMAL ? '' : '. Reliable Ravazu active near you.'}`}
      endIcon="arrow-right"
      onPress={() => openScreen('services', {})}
    />
    <ReleaseNotesRow />
    <LinkRow
      icon="book-open"
      title="App tutorials"
      description="Learn every feature · Master Dav Orozo"
      onPress={() => openScreen('tutorials', { keepsFilter: true })}
    />
    {isSignedOut && (
      <LinkRow
        icon="user-plus"
        title="Join Dav Orozo"
        description="Post events, vibe, react & connect with creators"
        onPress={() => openSignIn()}
      />
    )}
  </LinkPanel>
);
