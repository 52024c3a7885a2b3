import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GeoUtils } from '../../core/geo';
import { whyClosed } from '../../data/events/whyClosed';
import type { Event } from '../../data/records';
import { useHere } from '../../device/here';
import type { EventSection } from '../../shell/slots';
import { alpha, over, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { notYet } from '../touchDown';
import { openCrossedPaths, useVisit } from '../useVisit';

const AT_VENUE_KM = 0.5;

const isAt = ({ lat, lon }: Event, here: { lat: number; lon: number } | null) =>
  !!here &&
  typeof lat === 'number' &&
  typeof lon === 'number' &&
  GeoUtils.getDistance(here.lat, here.lon, lat, lon) <= AT_VENUE_KM;

/** For somebody who stands at the venue the page begins with the Touch Down. */
export default function AtVenue({ event, userId, isHere }: EventSection) {
  const here = useHere();
  // Once taken it stays for as long as the page is open, so that nothing moves under the finger.
  const [isOffered, setOffered] = useState(false);
  const isOffer = !isHere && isAt(event, here) && !whyClosed(event) && !notYet(event);
  if (isOffer && !isOffered) setOffered(true);
  return isOffered && <Offer {...{ event, userId, isHere }} />;
}

function Offer({ event, userId, isHere }: Pick<EventSection, 'event' | 'userId' | 'isHere'>) {
  const roles = useRoles();
  const visit = useVisit(event, userId, openCrossedPaths);
  const button = useRef<View>(null);
  useEffect(() => button.current?.focus(), []);
  const color = roles.success;
  return (
    <View
      style={[
        styles.row,
        { backgroundColor: over(alpha(color, 0.1), roles.background), borderColor: alpha(color, 0.38) },
      ]}
    >
      <View style={styles.text}>
        <Text variant="label" numberOfLines={1}>
          {`You're at ${event.venue_name || event.title}`}
        </Text>
        <Text variant="small" numberOfLines={1}>
          {isHere ? 'You are counted' : 'Touch Down to get counted'}
        </Text>
      </View>
      {!isHere && (
        <Button
          ref={button}
          kind="small"
          label="Touch Down"
          accessibilityLabel={`Touch Down at ${event.title}`}
          busy={visit.isBusy('touchDown')}
          onPress={visit.touchDown}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingLeft: SPACING.lg,
    paddingRight: ROW_GAP,
    paddingVertical: SPACING.sm,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
  },
  text: { flex: 1, minWidth: 0 },
});
