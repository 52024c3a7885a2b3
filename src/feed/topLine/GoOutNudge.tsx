import { useContext, useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import type { Event } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import type { StripProps } from '../feedStrips';
import { chooseNudge, isFirstNudge, saveShownNudge } from './goOutNudges';
import type { Nudge, NudgeCategory } from './nudges';
import { TopLineContext } from './TopLineContext';
import { TopLineRow } from './TopLineRow';

const ICON_BY_CATEGORY: Record<NudgeCategory, string> = {
  host: 'plus-circle',
  network: 'users',
  discover: 'zap',
  go_out: 'sunset',
  crew: 'smile',
  identity: 'star',
  special: 'gift',
};

/** Delay that gives more urgent messages precedence. */
const DISPLAY_DELAY_MS = 1500;

interface ChosenNudge {
  nudge: Nudge;
  topEvent: Event | null;
  isFirst: boolean;
}

/** The nudge selected for this visit, by user. Kept outside the component, which can remount. */
const nudgeByUser = createKeyedStore<ChosenNudge | 'none' | null>(null);
onSignOut(nudgeByUser.clear);

/**
 * Suggests going out or hosting, at most every four hours. The very first nudge is shown below the first
 * card, so that new users see an event first.
 */
export default function GoOutNudge({ section, people }: StripProps) {
  const colors = useColors();
  const { profile, loading } = useAuth();
  const { userId, events } = section;
  const person = userId ?? '';
  const choice = useKeyedValue(nudgeByUser, person);
  const topLineState = useContext(TopLineContext);
  const isBelowTopLine = topLineState === 'below';
  const visibleChoice = choice && choice !== 'none' && choice.isFirst === isBelowTopLine ? choice : null;
  const isVisible = (topLineState === 'ours' || isBelowTopLine) && !!visibleChoice;
  const isReady = !loading && events.length > 0 && topLineState === 'free';

  const choose = useEffectEvent(async () => {
    if (nudgeByUser.get(person)) return;
    nudgeByUser.set(person, 'none');
    const isSameSession = createSessionGuard();
    const { topEvent } = section;
    const { city, country } = profile ?? {};
    // If unknown, assume that the user has hosted, to avoid an inappropriate suggestion.
    const hostedThisMonth = people?.has_hosted ?? true;
    const isFirst = await isFirstNudge();
    const nudge = await chooseNudge({ hostedThisMonth, city, country, events, topEvent });
    if (nudge && isSameSession()) nudgeByUser.set(person, { nudge, topEvent, isFirst });
  });
  useEffect(() => {
    if (!isReady) return;
    const timer = setTimeout(choose, DISPLAY_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isReady, person]);

  const saveNudge = useEffectEvent(() => void (visibleChoice && saveShownNudge(visibleChoice.nudge.id)));
  useEffect(() => {
    if (isVisible) saveNudge();
  }, [isVisible]);

  if (!visibleChoice) return null;
  const { nudge, topEvent } = visibleChoice;
  const close = () => nudgeByUser.set(person, 'none');
  const act = () => {
    close();
    if (nudge.route === 'host') section.onPostEvent();
    else if (nudge.route === 'event' && topEvent) section.onOpenEventById(topEvent.id);
    else section.onNavigateToServices();
  };
  return (
    <TopLineRow
      color={colors.primary}
      icon={ICON_BY_CATEGORY[nudge.cat]}
      text={
        // The action is part of the text, because a separate button wouldn't fit.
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
