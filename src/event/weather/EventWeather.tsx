import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { EventSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Credit } from '../../ui/Credit';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { Forecast } from './forecast';
import { useForecast } from './useForecast';

const RAIN = '#06b6d4';
const HEAT = '#f59e0b';
const WARM_FROM = 28;
const RAINY_FROM = 50;

const isRainy = ({ rainChance }: Pick<Forecast, 'rainChance'>) => (rainChance ?? 0) > RAINY_FROM;

/** What to wear: the weather on the event's day. */
export default function EventWeather({ event }: Pick<EventSection, 'event'>) {
  const roles = useRoles();
  const { forecast, isReading } = useForecast(event);
  if (isReading)
    return (
      <View style={styles.line}>
        <ActivityIndicator size={20} color={roles.muted} />
        <Text variant="caption" style={styles.words}>
          Fetching forecast...
        </Text>
        {/* The room of the figures: what stands below doesn't move under a finger. */}
        <View aria-hidden style={[styles.figures, styles.unseen]}>
          <Figure icon="droplet" label="10% rain" />
          <Figure icon="wind" label="10 km/h wind" />
        </View>
      </View>
    );
  if (!forecast) return null;
  const { label, icon, tempMax, tempMin, rainChance, wind } = forecast;
  const willRain = isRainy(forecast);
  const ink = willRain ? roles.ink(RAIN) : tempMax >= WARM_FROM ? roles.ink(HEAT) : roles.primaryInk;
  return (
    <View role="group" aria-label="Weather on event day" style={styles.section}>
      <View style={styles.line}>
        <Icon name={icon} size={22} color={ink} />
        <Text variant="row" style={styles.words}>
          <Text variant="row" color={ink} style={styles.high}>{`${tempMax}°`}</Text>
          <Text variant="row" color="muted">{` / ${tempMin}°  `}</Text>
          {label}
        </Text>
        <View style={styles.figures}>
          <Figure icon="droplet" label={`${rainChance ?? '—'}% rain`} />
          {wind !== null && <Figure icon="wind" label={`${wind} km/h wind`} />}
        </View>
      </View>
      {willRain && (
        <View style={[styles.advice, { backgroundColor: roles.soft(RAIN) }]}>
          <Text variant="label" color={roles.softInk(RAIN)}>
            ☂ Bring an umbrella
          </Text>
        </View>
      )}
      <Credit of="weather" />
    </View>
  );
}

function Figure({ icon, label }: { icon: string; label: string }) {
  return (
    <View style={styles.figure}>
      <Icon name={icon} size={14} color="muted" />
      <Text variant="caption">{label}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 10,
    rowGap: SPACING.xs,
    minHeight: 28,
  },
  words: { flexGrow: 1 },
  high: { fontWeight: '900' },
  figures: { flexDirection: 'row', gap: ROW_GAP },
  unseen: { opacity: 0 },
  figure: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  advice: {
    alignSelf: 'flex-start',
    borderRadius: RADIUS.badge,
    paddingHorizontal: 10,
    paddingVertical: 6,
  },
});
