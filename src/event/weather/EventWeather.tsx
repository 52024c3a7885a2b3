import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { DataCredit } from '../../ui/DataCredit';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { Forecast } from './forecast';
import { useForecast } from './useForecast';

const RAIN_COLOR = '#06b6d4';
const HEAT_COLOR = '#f59e0b';
const MIN_WARM_CELSIUS = 28;
const MIN_RAINY_PERCENT = 50;

const isRainy = ({ rainChance }: Pick<Forecast, 'rainChance'>) => (rainChance ?? 0) > MIN_RAINY_PERCENT;

/** Shows the weather forecast for the day of the event. */
export default function EventWeather({ event }: Pick<EventSlotProps, 'event'>) {
  const colors = useColors();
  const { forecast, isReading } = useForecast(event);
  if (isReading)
    return (
      <View style={styles.line}>
        <ActivityIndicator size={20} color={colors.muted} />
        <Text variant="caption" style={styles.words}>
          Fetching forecast...
        </Text>
        {/* Reserves the height of the values, so that the layout doesn't shift. */}
        <View aria-hidden style={[styles.figures, styles.unseen]}>
          <WeatherValue icon="droplet" label="10% rain" />
          <WeatherValue icon="wind" label="10 km/h wind" />
        </View>
      </View>
    );
  if (!forecast) return null;
  const { label, icon, tempMax, tempMin, rainChance, wind } = forecast;
  const willRain = isRainy(forecast);
  const ink = willRain
    ? colors.ink(RAIN_COLOR)
    : tempMax >= MIN_WARM_CELSIUS
      ? colors.ink(HEAT_COLOR)
      : colors.primaryInk;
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
          <WeatherValue icon="droplet" label={`${rainChance ?? '—'}% rain`} />
          {wind !== null && <WeatherValue icon="wind" label={`${wind} km/h wind`} />}
        </View>
      </View>
      {willRain && (
        <View style={[styles.advice, { backgroundColor: colors.soft(RAIN_COLOR) }]}>
          <Text variant="label" color={colors.softInk(RAIN_COLOR)}>
            ☂ Bring an umbrella
          </Text>
        </View>
      )}
      <DataCredit source="weather" />
    </View>
  );
}

function WeatherValue({ icon, label }: { icon: string; label: string }) {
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
