/*
 * Turns a target handed to the tab into an opened event, the form for a new one or the sign-in,
 * then reports it as handled. What the tab draws itself does not depend on the target.
 */
import { useEffect, useEffectEvent } from 'react';
import { openDoor, openSignIn } from '../doors';
import { openEventById } from '../openEventById';
import { useAuth } from '../session/AuthProvider';
import type { TabProps } from '../tabs';
import { QuietTab } from './QuietTab';

/** Opens the events that links, notices and other tabs hand to the feed. */
export default function FeedTab({ targetEvent, onTargetHandled, onNavigateToServices }: TabProps['feed']) {
  const { user } = useAuth();
  const open = useEffectEvent(async () => {
    const id = targetEvent?.id ?? targetEvent?.event_id;
    if (id === 'create') void (user ? openDoor('postEvent', {}) : openSignIn());
    else if (id) await openEventById(id);
    // Runs after the event lookup has finished, and also for a target without an id.
    onTargetHandled();
  });
  // Only a new target starts this; `open` still reads the current user, so signing in does not
  // repeat it.
  useEffect(() => {
    if (targetEvent) void open();
  }, [targetEvent]);
  return (
    <QuietTab
      title="Vuv Uvod"
      line="What's on, and who is going."
      holds={[
        { icon: 'calendar', text: 'Every coming event, soonest first' },
        { icon: 'users', text: 'Where your crew will be' },
        { icon: 'trending-up', text: 'What everybody talks about' },
      ]}
      action={{ label: 'Explore', onPress: onNavigateToServices }}
    />
  );
}
