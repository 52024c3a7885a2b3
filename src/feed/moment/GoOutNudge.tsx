/*
 * Picks a single nudge once the session has loaded and the section has events, then shows it as a
 * row with one action and a dismiss button. The nudge is kept together with its event, so a later
 * change of the list can't alter what a tap opens. Choosing and remembering are separate steps: it
 * is remembered only once it stands in the line.
 */
import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Event } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { useRoles } from '../../theme';
import type { StripGiven } from '../strips';
import { chooseNudge, rememberNudge } from './goOut';
import { LeadsContext } from './leads';
import { MomentRow } from './MomentRow';
import type { Nudge, NudgeCategory } from './nudges';

const ICONS: Record<NudgeCategory, string> = {
  host: 'plus-circle',
  network: 'users',
  discover: 'zap',
  go_out: 'sunset',
  crew: 'smile',
  identity: 'star',
  special: 'gift',
};

/** One line that gets people out of the house, every four hours at most. */
export default function GoOutNudge({ section }: StripGiven) {
  const roles = useRoles();
  const { profile, loading } = useAuth();
  const [shown, setShown] = useState<{ nudge: Nudge; topEvent: Event } | null>(null);
  // Set before the wait in `choose`, so a second run can't start meanwhile. It stays set when no
  // nudge is found: this mount asks once.
  const isChosen = useRef(false);
  const isSeen = useContext(LeadsContext) && !!shown;
  const { userId, events } = section;
  const isReady = !loading && events.length > 0;

  const choose = useEffectEvent(async () => {
    if (isChosen.current) return;
    isChosen.current = true;
    const topEvent = section.topEvent ?? events[0];
    const { city, country } = profile ?? {};
    const nudge = await chooseNudge({ userId, city, country, events, topEvent });
    if (nudge) setShown({ nudge, topEvent });
  });
  useEffect(() => {
    if (isReady) void choose();
  }, [isReady]);

  // Waiting unseen for its turn doesn't count, so a hidden nudge is not recorded as shown.
  const remember = useEffectEvent(() => void (shown && rememberNudge(shown.nudge.id)));
  useEffect(() => {
    if (isSeen) remember();
  }, [isSeen]);

  if (!shown) return null;
  const { nudge, topEvent } = shown;
  // The row goes first, whichever route follows; a route other than host or event leads to the
  // services.
  const act = () => {
    setShown(null);
    if (nudge.route === 'host') section.onPostEvent();
    else if (nudge.route === 'event') section.onOpenEvent(topEvent);
    else section.onNavigateToServices();
  };
  return (
    <MomentRow
      color={roles.primary}
      icon={ICONS[nudge.cat]}
      text={nudge.body}
      action={{ label: nudge.cta, onPress: act }}
      close={{ label: 'Dismiss nudge', onPress: () => setShown(null) }}
    />
  );
}
