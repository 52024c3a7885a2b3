import { StyleSheet, View } from 'react-native';
import { longDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { eventPicture } from '../../eventkit/eventMedia';
import { placeAndCity } from '../../eventkit/eventText';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Chip } from '../../ui/Chip';
import { ChoiceTile, THIRD } from '../../ui/ChoiceTile';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { CHOICES, placesLabel } from './choices';
import type { Rsvp } from './useRsvp';

/** On the smallest phones the question needs its room. */
const PICTURE_FROM = 600;

type AnswerChoiceProps = { event: Event; rsvp: Rsvp; onClose: () => void };

/** What it is, when and where, and the question. */
export function AnswerChoice({ event, rsvp, onClose }: AnswerChoiceProps) {
  const roles = useRoles();
  const window = useWindow();
  const picture = window.height >= PICTURE_FROM ? eventPicture(event) : undefined;
  const { places, chosen } = rsvp;
  const left = placesLabel(places);
  const leftInk = roles.ink(places.isSoldOut ? roles.danger : roles.success);
  const close = (
    <IconButton
      kind={picture ? 'scrim' : 'fill'}
      icon="x"
      label="Close"
      size={40}
      onPress={onClose}
      style={picture ? styles.onPicture : undefined}
    />
  );
  const facts = [
    { icon: 'calendar', label: longDate(event.event_date) },
    { icon: 'clock', label: event.event_time },
    { icon: 'map-pin', label: placeAndCity(event) },
  ];
  return (
    <View style={styles.page}>
      {!!picture && (
        <View>
          <SmartImage
            source={picture}
            contentPosition={event.poster_mode ? 'top' : undefined}
            style={[styles.picture, { maxHeight: Math.round(window.height * 0.28) }]}
          />
          {close}
        </View>
      )}
      <View style={styles.head}>
        <Text variant="title" numberOfLines={2} style={styles.title}>
          {event.title || 'Untitled Yolv'}
        </Text>
        {!picture && close}
      </View>
      <View style={styles.facts}>
        {facts.map(({ icon, label }) => !!label && <Chip key={icon} icon={icon} label={label} />)}
      </View>
      {!!left && (
        <View style={styles.left}>
          <Icon name={places.isSoldOut ? 'alert-circle' : 'users'} size={16} color={leftInk} />
          <Text variant="row" color={leftInk}>
            {left}
          </Text>
        </View>
      )}
      <Text variant="over" style={styles.question}>
        Are you going?
      </Text>
      <View role="radiogroup" aria-label="Are you going?" style={styles.choices}>
        {CHOICES.map(({ status, ...choice }) => (
          <ChoiceTile
            key={status}
            role="radio"
            {...choice}
            selected={chosen === status}
            disabled={rsvp.isSaving}
            onPress={() => rsvp.pick(status)}
            style={styles.choice}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: 26, gap: ROW_GAP },
  picture: { width: '100%', aspectRatio: 350 / 188, borderRadius: RADIUS.input },
  onPicture: { position: 'absolute', top: SPACING.sm, right: SPACING.sm },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: SPACING.sm, paddingTop: SPACING.sm },
  title: { flex: 1 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  left: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingVertical: SPACING.xs },
  question: { paddingTop: SPACING.xs },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  choice: { ...THIRD, minHeight: 72 },
});
