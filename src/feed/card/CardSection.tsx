/*
 * Draws the panel that `openSection` names under a feed card. The reaction picker is built in, and
 * the other sections come from the slot registry, where `rowsFor` looks them up for both the list
 * of keys and the open panel.
 */
import { lazy } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotSection } from '../../shell/SlotSection';
import { slotsOf } from '../../shell/slots';
import { SafeSection } from '../../ui/SafeSection';
import type { EventCardProps } from './props';

/**
 * `lazy` expects a default export, so the named one is mapped to it. Staying at module level keeps
 * one component identity across renders.
 */
const ReactPicker = lazy(() =>
  import('../../ui/effects/ReactPicker').then((picker) => ({ default: picker.ReactPicker })),
);

type Given = Pick<
  EventCardProps,
  'event' | 'userId' | 'openSection' | 'userReaction' | 'onReact' | 'onAuthRequired'
>;

const rowsFor = ({ event, userId, onAuthRequired }: Given) => {
  const given = { event, userId, onAuthRequired };
  return slotsOf('eventCardSection', given).map((row) => ({ ...row, given }));
};

/** Which sections there are to open, beside the reactions. */
export const sectionsOf = (card: Given) => rowsFor(card).map(({ key }) => key);

/** The one section that stands open under a card's buttons. */
export function CardSection(card: Given) {
  const { event, openSection, userReaction, onReact } = card;
  if (!openSection) return null;
  if (openSection === 'react')
    return (
      <View style={styles.bar}>
        <SafeSection label="Reactions">
          <ReactPicker
            visible
            idle={false}
            userReaction={userReaction}
            onReact={(key) => onReact(event.id, key)}
          />
        </SafeSection>
      </View>
    );
  // A key without a row renders nothing. The `key` below joins event and section, so switching
  // either remounts the section instead of carrying its state over.
  const row = rowsFor(card).find(({ key }) => key === openSection);
  return (
    row && (
      <View key={`${event.id}:${row.key}`} style={styles.section}>
        <SlotSection<'eventCardSection'> row={row} given={row.given} />
      </View>
    )
  );
}

const styles = StyleSheet.create({
  // Its lines end above the card's round corners.
  bar: { paddingBottom: 14 },
  section: { paddingHorizontal: 16, paddingBottom: 16 },
});
