import { useContext, useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import type { Event } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import type { StripGiven } from '../strips';
import { chooseNudge, isFirstNudge, rememberNudge } from './goOut';
import { LineContext } from './lineContext';
import type { Nudge, NudgeCategory } from './nudges';
import { TopLineRow } from './TopLineRow';

const ICONS: Record<NudgeCategory, string> = {
  host: 'plus-circle',
  network: 'users',
  discover: 'zap',
  go_out: 'sunset',
  crew: 'smile',
  identity: 'star',
  special: 'gift',
};

/** Whatever is more urgent speaks first. */
const LAST_MS = 1500;

interface Choice {
  nudge: Nudge;
  topEvent: Event | null;
  isFirst: boolean;
}

/** What was chosen for this visit, by person: the list may come and go meanwhile. */
const chosen = createKeyed<Choice | 'none' | null>(null);
forgetWithPerson(chosen.clear);

/**
 * One line that gets people out of the house, every four hours at most. The first one stands below the first card, so
 * that new users see an event first.
 */
export default function GoOutNudge({ section, people }: StripGiven) {
  const roles = useRoles();
  const { profile, loading } = useAuth();
  const { userId, events } = section;
  const person = userId ?? '';
  const choice = useKeyed(chosen, person);
  const line = useContext(LineContext);
  const isBelow = line === 'below';
  const shown = choice && choice !== 'none' && choice.isFirst === isBelow ? choice : null;
  const isSeen = (line === 'ours' || isBelow) && !!shown;
  const isReady = !loading && events.length > 0 && line === 'free';

  const choose = useEffectEvent(async () => {
    if (chosen.get(person)) return;
    chosen.set(person, 'none');
    const isSame = samePerson();
    const { topEvent } = section;
    const { city, country } = profile ?? {};
    // Of whom that isn't known, nobody is urged for nothing.
    const hostedThisMonth = people?.has_hosted ?? true;
    const isFirst = await isFirstNudge();
    const nudge = await chooseNudge({ hostedThisMonth, city, country, events, topEvent });
    if (nudge && isSame()) chosen.set(person, { nudge, topEvent, isFirst });
  });
  useEffect(() => {
    if (!isReady) return;
    const timer = setTimeout(choose, LAST_MS);
    return () => clearTimeout(timer);
  }, [isReady, person]);

  const remember = useEffectEvent(() => void (shown && rememberNudge(shown.nudge.id)));
  useEffect(() => {
    if (isSeen) remember();
  }, [isSeen]);

  if (!shown) return null;
  const { nudge, topEvent } = shown;
  const close = () => chosen.set(person, 'none');
  const act = () => {
    close();
    if (nudge.route === 'host') section.onPostEvent();
    else if (nudge.route === 'event' && topEvent) section.onOpenEventById(topEvent.id);
    else section.onNavigateToServices();
  };
  return (
    <TopLineRow
      color={roles.primary}
      icon={ICONS[nudge.cat]}
      text={
        // Beside a button of its own the line would not fit.
        <Text variant="small" color="text">
          {nudge.body}{' '}
          <Text variant="small" color="primaryInk" style={styles.act}>
            {nudge.cta}
          </Text>
        </Text>
      }
      press={{ label: `${nudge.cta}: ${nudge.body}`, onPress: act }}
      close={{ label: 'Dismiss nudge', onPress: close }}
    />
  );
}

const styles = StyleSheet.create({ act: { fontWeight: '900' } });
