import { StyleSheet, View, type ViewInstance } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Group } from '../../ui/form/Group';
import { TickRow } from '../../ui/form/TickRow';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { type PostForm, TOUR_LETTERS, type TourStop } from '../form';
import { StopCard } from './StopCard';
import { newStop, stopCount, switchTour } from './stops';

interface TourFieldsProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
  keep: (row: ViewInstance | null) => void;
}

/** One announcement in several cities. */
export function TourFields({ form, set, keep }: TourFieldsProps) {
  const roles = useRoles();
  const { isTour, tourStops, tourName } = form;
  const title = form.title.trim();
  const change = (id: string, changes: Partial<TourStop>) =>
    set({ tourStops: tourStops.map((stop) => (stop.id === id ? { ...stop, ...changes } : stop)) });
  return (
    <>
      <TickRow
        title="Make this a Tour"
        caption="Multiple cities — each stop its own date, time & venue"
        icon="map"
        value={isTour}
        onChange={(on) => set(switchTour(form, on))}
      />
      {isTour && (
        <View ref={keep} collapsable={false} style={[styles.panel, { backgroundColor: roles.fill }]}>
          <TextField
            label="Tour name (optional)"
            placeholder={title ? `Defaults to “${title}”` : 'e.g. Summer Sessions Tour'}
            value={tourName}
            onChangeText={(name) => set({ tourName: name })}
            most={TOUR_LETTERS}
          />
          <Group label="Stops" end={<Text variant="small">{stopCount(tourStops)}</Text>}>
            {tourStops.map((stop, at) => (
              <StopCard
                key={stop.id}
                stop={stop}
                place={at + 1}
                onChange={(changes) => change(stop.id, changes)}
                onRemove={
                  tourStops.length > 1
                    ? () => set({ tourStops: tourStops.filter(({ id }) => id !== stop.id) })
                    : undefined
                }
              />
            ))}
          </Group>
          <Button
            kind="ghost"
            icon="plus-circle"
            label="Add stop"
            onPress={() => set({ tourStops: [...tourStops, newStop()] })}
            style={styles.add}
          />
          <Text variant="caption">
            Each stop becomes its own event on Rovor at its own coordinates & date — all threaded as one tour.
            Coordinates are found from each venue/city on save.
          </Text>
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  panel: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.md },
  add: { alignSelf: 'flex-start' },
});
