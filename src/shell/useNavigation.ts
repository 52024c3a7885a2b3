import { useRef, useState } from 'react';
import { haptics } from '../device/haptics';
import { backStack } from '../ui/overlay/backStack';
import { markNavigation } from './createStillWantedCheck';
import { Invitation } from './links/invitation';
import type { AppLink } from './links/parseLink';
import { openWhenOnline } from './openWhenOnline';
import { tabPath } from './paths';
import type { EventReference, TabKey } from './tabs';

const MIN_HAPTIC_INTERVAL_MS = 300;

/** Manages the current tab, the mounted tabs, and the content to open in them. */
export function useNavigation(first: TabKey) {
  const [tab, setTab] = useState<TabKey>(first);
  const [mounted, setMounted] = useState<readonly TabKey[]>([first]);
  const [tabChanges, setTabChanges] = useState(0);
  const [refreshKey, setRefreshKey] = useState(0);
  const [targetEvent, setTargetEvent] = useState<EventReference | null>(null);
  const [initialReelId, setInitialReelId] = useState<string | null>(null);
  const [isInvited, setInvited] = useState(false);
  const [isCrewRequested, setCrewRequested] = useState(false);
  const lastHapticAt = useRef(0);

  const mount = (key: TabKey) => setMounted((now) => (now.includes(key) ? now : [...now, key]));
  if (!mounted.includes(tab)) mount(tab);

  const show = (key: TabKey) => {
    markNavigation();
    setTab(key);
  };

  /** Changes the tab after a user action, with haptic feedback and a fade. */
  const change = (key: TabKey) => {
    if (Date.now() - lastHapticAt.current > MIN_HAPTIC_INTERVAL_MS) {
      lastHapticAt.current = Date.now();
      haptics.light();
    }
    // Close open pages: in wide windows, the sidebar stays usable beside them.
    backStack.closeAll();
    show(key);
    if (key === tab && key === 'feed') return setRefreshKey((now) => now + 1);
    setTabChanges((now) => now + 1);
  };

  /** Opens a tab for a link, notification or shortcut, and closes everything that would cover it. */
  const leadTo = (key: TabKey) => {
    backStack.closeAll();
    show(key);
  };

  const openInFeed = (event: EventReference | null | undefined) => {
    if (!event) return;
    setTargetEvent(event);
    show('feed');
  };

  const openReel = (id: string) => {
    setInitialReelId(id);
    leadTo('reels');
  };

  const openLink = (link: AppLink) => {
    if (link.to === 'event') return openInFeed({ id: link.id });
    if (link.to === 'reel') return openReel(link.id);
    if (link.to === 'join') return void Invitation.save(link.code).then(() => setInvited(true));
    show('profile');
    void openWhenOnline(link, tabPath('profile'));
  };

  return {
    tab,
    mounted,
    tabChanges,
    refreshKey,
    targetEvent,
    initialReelId,
    isInvited,
    isCrewRequested,
    show,
    mount,
    change,
    leadTo,
    openInFeed,
    openLink,
    targetHandled: () => setTargetEvent(null),
    reelHandled: () => setInitialReelId(null),
    invitationHandled: () => setInvited(false),
    openCrew() {
      setCrewRequested(true);
      leadTo('chats');
    },
    crewShown: () => setCrewRequested(false),
    toReels: (reelId?: string) => {
      if (reelId) setInitialReelId(reelId);
      change('reels');
    },
  };
}

export type Navigation = ReturnType<typeof useNavigation>;
