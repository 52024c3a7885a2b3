import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { runWhenIdle } from '../../core/whenIdle';
import { isOver } from '../../data/events/eventHours';
import { SlotRows } from '../../shell/SlotRows';
import { slotsOf } from '../../shell/slots';
import { alpha, blendOver, type Colors, RADIUS, useColors } from '../../theme';
import { useColumnWidth } from '../../ui/Column';
import { preloadComponent } from '../../ui/lazyComponent';
import { ActionBar } from './ActionBar';
import { CardBanners } from './CardBanners';
import { CardFacts } from './CardFacts';
import { BookmarkButton, CardPicture } from './CardPicture';
import { isNearEventDate } from './cardTime';
import { HostRow } from './HostRow';
import { OpenCardSection } from './OpenCardSection';
import type { EventCardProps } from './props';

/** From this card width on, the picture is beside the text. */
const SIDE_BY_SIDE_MIN_WIDTH = 600;
const SIDE_PICTURE_WIDTH = 285;
const INSET = 7;
const GLOW_MS = 800;
/** Visible height of the row below the first card. Content in this area isn't loaded yet. */
const NEXT_ROW_PEEK = 32;
const IDLE_TIMEOUT_MS = 4000;
/** Height of the row with the people at the event, including its border. */
const PRESENCE_ROW_HEIGHT = 49;

/** Returns the border and glow of a card that is highlighted or was just saved or reacted to. */
function glow(colors: Colors, color: string, strength: number): ViewStyle {
  return {
    backgroundColor: blendOver(alpha(color, strength), colors.surface),
    borderColor: color,
    borderTopColor: color,
    // Draw the second pixel of the border as a shadow, so that the layout doesn't change.
    boxShadow: `0px 0px 0px 1px ${color}, 0px 0px 16px ${alpha(color, 0.6)}`,
  };
}

export function EventCard(card: EventCardProps) {
  const { event, userId, isSaved, flashColor, isHighlighted, cardSize } = card;
  const colors = useColors();
  const width = useColumnWidth();
  const [savedId, setSavedId] = useState<string | null>(null);
  const isSideBySide = width >= SIDE_BY_SIDE_MIN_WIDTH;
  const isPast = useNow((now) => isOver(event, now));
  const slotProps = { event, userId, isAround: useNow((now) => isNearEventDate(event, now)) };

  // Preload the sections at the bottom of cards, because late ones would shift the cards below.
  const preloadActions = useEffectEvent(() => {
    for (const { load } of slotsOf('eventCard', slotProps, new Date()))
      void preloadComponent(load).catch(() => {});
  });
  useEffect(() => runWhenIdle(() => preloadActions(), IDLE_TIMEOUT_MS), [userId]);

  const onBookmark = (eventId: string) => {
    card.onBookmark(eventId);
    if (isSaved || !userId) return;
    setSavedId(eventId);
    setTimeout(() => setSavedId(null), GLOW_MS);
  };

  const highlightStyle =
    savedId === event.id
      ? glow(colors, colors.primary, 0.13)
      : flashColor
        ? glow(colors, flashColor, 0.07)
        : isHighlighted && glow(colors, colors.primary, 0);

  const picture = (
    <CardPicture
      key={event.id}
      {...card}
      onBookmark={onBookmark}
      width={isSideBySide ? SIDE_PICTURE_WIDTH : width - 2 * (INSET + 1)}
      minHeight={cardSize?.picture}
      isSideBySide={isSideBySide}
      isFaded={isPast}
    />
  );
  const text = (
    <CardFacts
      {...card}
      isPast={isPast}
      head={
        isSideBySide && (
          <HostRow {...card} end={<BookmarkButton {...card} isPlain onBookmark={onBookmark} />} />
        )
      }
    />
  );
  const banners = <CardBanners event={event} isPast={isPast} />;
  const actions = <ActionBar {...card} isSideBySide={isSideBySide} isPast={isPast} />;

  // Reserve the height of the row with the people at the event, which loads later.
  const hasPeople = !event.is_sample && !isPast && slotProps.isAround && !!event.here_count;
  const presenceRow = !event.is_sample && (
    <View style={hasPeople && { minHeight: PRESENCE_ROW_HEIGHT }}>
      <SlotRows
        key={event.id}
        host="eventCard"
        mountDistance={-NEXT_ROW_PEEK}
        within={event.id}
        sectionProps={slotProps}
      />
    </View>
  );

  return (
    <View
      role="article"
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
        highlightStyle,
      ]}
    >
      {isSideBySide ? (
        <>
          {banners}
          <View style={styles.beside}>
            {picture}
            <View style={styles.column}>
              {text}
              <View>
                {presenceRow}
                {actions}
              </View>
            </View>
          </View>
        </>
      ) : (
        <View style={cardSize && { minHeight: cardSize.height - (hasPeople ? PRESENCE_ROW_HEIGHT : 0) }}>
          {banners}
          {picture}
          {text}
          {actions}
        </View>
      )}
      <OpenCardSection {...card} />
      {!isSideBySide && presenceRow}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.card, borderWidth: 1 },
  beside: { flexDirection: 'row' },
  column: { flex: 1, minWidth: 0, justifyContent: 'space-between' },
});
