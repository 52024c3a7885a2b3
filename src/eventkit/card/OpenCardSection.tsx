import { type ReactNode, useRef } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import { pluralize } from '../../core/text/numbers';
import { SlotSection } from '../../shell/SlotSection';
import { useSlots } from '../../shell/useSlots';
import { Icon } from '../../ui/Icon';
import { LazySection } from '../../ui/LazySection';
import { Text } from '../../ui/Text';
import type { EventCardProps } from './props';

const loadReactionPicker = () =>
  import('../../ui/effects/ReactPicker').then((picker) => ({ default: picker.ReactPicker }));

/** Height of a section while its code is loading. */
const LOADING_HEIGHT = 40;

type CardSectionProps = Pick<
  EventCardProps,
  | 'event'
  | 'userId'
  | 'inTeam'
  | 'openSection'
  | 'userReaction'
  | 'onReact'
  | 'onSectionShown'
  | 'onAuthRequired'
  | 'onSetReactorsEvent'
>;

const useCardSlots = ({ event, userId, inTeam, onAuthRequired }: CardSectionProps) => {
  const slotProps = { event, userId, inTeam, onAuthRequired: () => onAuthRequired(event.id) };
  return useSlots('eventCardSection', slotProps).map((row) => ({ ...row, hostProps: slotProps }));
};

/** Returns the keys of the sections that can be opened, except the reactions. */
export const useCardSectionKeys = (card: CardSectionProps) => useCardSlots(card).map(({ key }) => key);

/** Shows the open section below a card's buttons. */
export function OpenCardSection(card: CardSectionProps) {
  const { event, openSection, userReaction, onReact } = card;
  const row = useCardSlots(card).find(({ key }) => key === openSection);
  const onShown = (section: ViewInstance) => card.onSectionShown(event.id, section);
  if (!openSection) return null;
  if (openSection === 'react')
    return (
      <RevealedSection onShown={onShown} style={styles.bar}>
        <LazySection
          load={loadReactionPicker}
          label="Reactions"
          props={{
            visible: true,
            idle: false,
            userReaction,
            onReact: (key: string) => onReact(event.id, key),
          }}
        />
        {event.reaction_count > 0 && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`See who reacted. ${pluralize(event.reaction_count, 'reaction')}`}
            onPress={() => card.onSetReactorsEvent(event.id)}
            style={styles.reactors}
          >
            <Text variant="caption" style={styles.grow}>
              {pluralize(event.reaction_count, 'reaction')}
            </Text>
            <Icon name="chevron-right" size={17} color="muted" />
          </Pressable>
        )}
      </RevealedSection>
    );
  return (
    row && (
      <RevealedSection key={`${event.id}:${row.key}`} onShown={onShown} style={styles.section}>
        <SlotSection<'eventCardSection'> row={row} hostProps={row.hostProps} />
      </RevealedSection>
    )
  );
}

interface RevealedSectionProps {
  /** Called once, when the section has content. */
  onShown: (section: ViewInstance) => void;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

function RevealedSection({ onShown, style, children }: RevealedSectionProps) {
  const box = useRef<ViewInstance>(null);
  const hasReportedShown = useRef(false);
  return (
    <View
      ref={box}
      onLayout={({ nativeEvent }) => {
        if (hasReportedShown.current || !box.current || nativeEvent.layout.height < LOADING_HEIGHT) return;
        hasReportedShown.current = true;
        onShown(box.current);
      }}
      style={style}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Keeps the content above the card's rounded corners.
  bar: { paddingBottom: 10 },
  reactors: { minHeight: 44, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 16 },
  grow: { flex: 1 },
  section: { paddingHorizontal: 16, paddingBottom: 16 },
});
