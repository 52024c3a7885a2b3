import { useEffect, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { alpha, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { PressableScale, type PressableScaleProps } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { RSVP_OPTIONS } from '../rsvp/rsvpOptions';
import { cardTitle, reactionEmojis } from './cardText';
import { useCardSectionKeys } from './OpenCardSection';
import type { CardSectionKey, EventCardProps } from './props';

const FADE_WIDTH = 24;

interface CardAction {
  icon: string;
  /** Replaces the icon. */
  emoji?: string;
  text?: string;
  /** Accessibility label. */
  label: string;
  /** Color of icon and text. Muted by default. */
  color?: string;
  isOpen?: boolean;
  haptic?: PressableScaleProps['haptic'];
  onPress: () => void;
}

interface ActionBarProps extends EventCardProps {
  isSideBySide: boolean;
  /** True if the event is over, so the card has no RSVP button. */
  isPast: boolean;
}

/** Shows the actions of an event card. The last button stays visible while the others scroll. */
export function ActionBar({ isSideBySide, isPast, ...card }: ActionBarProps) {
  const { event, userId, rsvp, isVibed, isRoute, userReaction, openSection } = card;
  const colors = useColors();
  const strip = useRef<ScrollViewInstance>(null);
  const scrolled = useRef(0);
  const lastEventId = useRef(event.id);
  useEffect(() => {
    if (lastEventId.current === event.id) return;
    lastEventId.current = event.id;
    // FlashList reuses the row for another event, so reset the scroll position.
    if (scrolled.current) strip.current?.scrollTo({ x: 0, animated: false });
  }, [event.id]);

  const { id } = event;
  const rsvpOption = RSVP_OPTIONS.find(({ status }) => status === rsvp);
  const vibeCount = event.vibe_count || 0;
  const vibes = isVibed ? colors.ink(colors.danger) : colors.muted;
  const activeColor = colors.primaryInk;
  const section = (key: CardSectionKey, icon: string, text: string, label: string): CardAction => ({
    icon,
    text,
    label,
    color: openSection === key ? activeColor : undefined,
    isOpen: openSection === key,
    onPress: () => card.onToggleSection(id, key),
  });
  const sections = useCardSectionKeys(card);
  const isAuthor = !!userId && event.author_id === userId;
  const hasTools = isAuthor;
  const admin = { label: 'Admin', title: 'Open the organiser’s tools', open: () => card.onAdminEvent(event) };

  const actions: (CardAction | false)[] = [
    {
      ...section('react', 'smile', 'React', 'React to this event'),
      // Show the most frequent reactions and the total number of reactions.
      ...(event.reaction_count > 0 && {
        emoji: reactionEmojis(event.reactions_summary, userReaction),
        text: groupThousands(event.reaction_count),
      }),
      ...(userReaction && { color: activeColor }),
    },
    sections.includes('echo') &&
      section(
        'echo',
        'message-circle',
        groupThousands(event.echo_count || 0),
        `Open comments. ${event.echo_count || 0} comments`,
      ),
    sections.includes('gallery') && section('gallery', 'camera', 'Gallery', 'View event gallery'),
    sections.includes('pulse') && section('pulse', 'activity', 'Veziz', 'View Veziz Schedule'),
    {
      icon: isRoute ? 'map-pin' : 'plus-circle',
      text: 'Journey',
      label: isRoute ? 'Remove from journey' : 'Pin to your journey',
      color: isRoute ? activeColor : undefined,
      onPress: () => card.onToggleRoute(event),
    },
    sections.includes('rate') && section('rate', 'star', 'Rate', 'Rate this event'),
    {
      icon: 'share-2',
      text: 'Share',
      label: `Share event: ${cardTitle(event)}`,
      onPress: () => card.onShare(event),
    },
    {
      icon: 'flag',
      label: 'Report this event',
      onPress: () => card.onReportTarget({ id, type: 'event' }),
    },
    isAuthor && {
      icon: 'edit-2',
      label: 'Edit this event',
      color: activeColor,
      onPress: () => card.onEditEvent(event),
    },
    // Until the event is over, the organiser's tools replace the RSVP button instead.
    hasTools &&
      isPast && {
        icon: 'bar-chart-2',
        text: admin.label,
        label: admin.title,
        color: activeColor,
        onPress: admin.open,
      },
  ];

  return (
    <View style={[styles.bar, isSideBySide && styles.barBeside, { borderTopColor: colors.line }]}>
      <ScrollView
        ref={strip}
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => {
          scrolled.current = nativeEvent.contentOffset.x;
        }}
        style={styles.strip}
        contentContainerStyle={styles.actions}
      >
        <PressableScale
          accessibilityLabel={`${isVibed ? 'Remove vibe' : 'Voru this event'}. ${vibeCount} vibes`}
          aria-pressed={isVibed}
          haptic=""
          onPress={() => card.onVibe(id)}
          style={styles.action}
        >
          <Icon name="zap" color={vibes} />
          <AnimatedCounter key={id} value={vibeCount} format={groupThousands} variant="label" color={vibes} />
        </PressableScale>
        {actions.map((action) => action && <ActionButton key={action.icon} {...action} />)}
      </ScrollView>
      {!isPast && (
        <View>
          <View
            style={[
              styles.fade,
              gradient(`linear-gradient(90deg, ${alpha(colors.surface, 0)}, ${colors.surface})`),
            ]}
          />
          {hasTools ? (
            <Button
              kind="small"
              icon="bar-chart-2"
              label={admin.label}
              accessibilityLabel={admin.title}
              onPress={admin.open}
            />
          ) : (
            <Button
              kind={rsvpOption ? 'smallQuiet' : 'small'}
              icon={rsvpOption?.icon ?? 'check-circle'}
              label={rsvpOption?.label ?? 'RSVP'}
              accessibilityLabel={rsvpOption && `${rsvpOption.label}: your answer`}
              haptic="success"
              onPress={() => card.onRsvpEvent(event)}
            />
          )}
        </View>
      )}
    </View>
  );
}

function ActionButton({ icon, emoji, text, label, color, isOpen, onPress }: CardAction) {
  const ink = color ?? 'muted';
  return (
    <PressableScale accessibilityLabel={label} aria-expanded={isOpen} onPress={onPress} style={styles.action}>
      {emoji ? (
        <Text aria-hidden style={styles.emoji}>
          {emoji}
        </Text>
      ) : (
        <Icon name={icon} color={ink} />
      )}
      {!!text && (
        <Text variant="label" color={ink}>
          {text}
        </Text>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 57,
    marginHorizontal: 7,
    paddingRight: 9,
    borderTopWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
  },
  barBeside: { marginHorizontal: 0, paddingRight: SPACING.sm },
  // Browsers: without this, each scroll view is a compositing layer, which slows down scrolling the feed.
  strip: { flex: 1, transform: [] },
  actions: { alignItems: 'center', paddingRight: FADE_WIDTH },
  action: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 9,
    borderRadius: 8,
  },
  emoji: { fontSize: 18, lineHeight: 24 },
  fade: {
    position: 'absolute',
    left: -FADE_WIDTH,
    top: 0,
    bottom: 0,
    width: FADE_WIDTH,
    pointerEvents: 'none',
  },
});
