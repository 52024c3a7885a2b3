import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { whenIdle } from '../../core/whenIdle';
import { isOver } from '../../data/events/eventHours';
import { SlotRows } from '../../shell/SlotRows';
import { slotsOf } from '../../shell/slots';
import { alpha, over, RADIUS, type Roles, useRoles } from '../../theme';
import { useColumn } from '../../ui/Column';
import { fetchPart } from '../../ui/lateCode';
import { ActionBar } from './ActionBar';
import { CardBanners } from './CardBanners';
import { CardFacts } from './CardFacts';
import { CardPicture, SaveButton } from './CardPicture';
import { CardSection } from './CardSection';
import { isAround } from './cardTime';
import { HostRow } from './HostRow';
import type { EventCardProps } from './props';

/** From this width on the picture stands beside the text. */
const LIES_FROM = 600;
const LYING_PICTURE = 285;
const INSET = 7;
const GLOW_MS = 800;
/** So much of what follows the first card looks out below it: nothing is read for that alone. */
const PEEK = 32;
const PATIENCE_MS = 4000;
/** Its row and the line above it. */
const WHO_IS_HERE = 49;

/** The frame while the card is pointed at, was just saved or reacted to. */
function glow(roles: Roles, color: string, strength: number): ViewStyle {
  return {
    backgroundColor: over(alpha(color, strength), roles.surface),
    borderColor: color,
    borderTopColor: color,
    // The second point of the border lies outside, so that nothing moves.
    boxShadow: `0px 0px 0px 1px ${color}, 0px 0px 16px ${alpha(color, 0.6)}`,
  };
}

/** One event of the feed. */
export function EventCard(card: EventCardProps) {
  const { event, userId, isSaved, flashColor, isHighlighted, fit } = card;
  const roles = useRoles();
  const width = useColumn();
  const [savedId, setSavedId] = useState<string | null>(null);
  const lies = width >= LIES_FROM;
  const passed = useNow((now) => isOver(event, now));
  const foot = { event, userId, isAround: useNow((now) => isAround(event, now)) };

  // Once the foot is in view, code that comes late would push the next cards away from under a finger.
  const prepareFoot = useEffectEvent(() => {
    for (const { load } of slotsOf('eventCard', foot, new Date())) void fetchPart(load).catch(() => {});
  });
  useEffect(() => whenIdle(() => prepareFoot(), PATIENCE_MS), [userId]);

  const onBookmark = (eventId: string) => {
    card.onBookmark(eventId);
    if (isSaved || !userId) return;
    setSavedId(eventId);
    setTimeout(() => setSavedId(null), GLOW_MS);
  };

  const lit =
    savedId === event.id
      ? glow(roles, roles.primary, 0.13)
      : flashColor
        ? glow(roles, flashColor, 0.07)
        : isHighlighted && glow(roles, roles.primary, 0);

  const picture = (
    <CardPicture
      key={event.id}
      {...card}
      onBookmark={onBookmark}
      width={lies ? LYING_PICTURE : width - 2 * (INSET + 1)}
      least={fit?.picture}
      isBeside={lies}
      isFaded={passed}
    />
  );
  const text = (
    <CardFacts
      {...card}
      isPassed={passed}
      head={lies && <HostRow {...card} end={<SaveButton {...card} isPlain onBookmark={onBookmark} />} />}
    />
  );
  const banners = <CardBanners event={event} isPassed={passed} />;
  const actions = <ActionBar {...card} isBeside={lies} isPassed={passed} />;

  // The row that counts them loads later: its room is kept, so that nothing moves.
  const hasPeople = !event.is_sample && !passed && foot.isAround && !!event.here_count;
  const whoIsHere = !event.is_sample && (
    <View style={hasPeople && { minHeight: WHO_IS_HERE }}>
      <SlotRows key={event.id} host="eventCard" ahead={-PEEK} within={event.id} given={foot} />
    </View>
  );

  return (
    <View
      role="article"
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
        lit,
      ]}
    >
      {lies ? (
        <>
          {banners}
          <View style={styles.beside}>
            {picture}
            <View style={styles.column}>
              {text}
              <View>
                {whoIsHere}
                {actions}
              </View>
            </View>
          </View>
        </>
      ) : (
        <View style={fit && { minHeight: fit.height - (hasPeople ? WHO_IS_HERE : 0) }}>
          {banners}
          {picture}
          {text}
          {actions}
        </View>
      )}
      <CardSection {...card} />
      {!lies && whoIsHere}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.card, borderWidth: 1 },
  beside: { flexDirection: 'row' },
  column: { flex: 1, minWidth: 0, justifyContent: 'space-between' },
});
