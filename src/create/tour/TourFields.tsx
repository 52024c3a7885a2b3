import { StyleSheet, View, type ViewInstance } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { CheckboxRow } from '../../ui/form/CheckboxRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { MAX_TOUR_NAME_LENGTH, type PostForm, type TourStopForm } from '../postForm';
import { TourStopCard } from './TourStopCard';
import { createTourStop, toggleTour, tourStopsText } from './tourStops';

interface TourFieldsProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
  problemRef: (row: ViewInstance | null) => void;
}

/** Fields for an event that tours several cities. */
export function TourFields({ form, set, problemRef }: TourFieldsProps) {
  const colors = useColors();
  const { isTour, tourStops, tourName } = form;
  const title = form.title.trim();
  const change = (id: string, changes: Partial<TourStopForm>) =>
    set({ tourStops: tourStops.map((stop) => (stop.id === id ? { ...stop, ...changes } : stop)) });
  return (
    <>
      <CheckboxRow
        title="Make this a Tour"
        caption="Multiple cities — each stop its own date, time & venue"
        icon="map"
        value={isTour}
        onChange={(isOn) => set(toggleTour(form, isOn))}
      />
      {isTour && (
        <View ref={problemRef} collapsable={false} style={[styles.panel, { backgroundColor: colors.fill }]}>
          <TextField
            label="Tour name (optional)"
            placeholder={title ? `Defaults to “${title}”` : 'e.g. Summer Sessions Tour'}
            value={tourName}
            onChangeText={(name) => set({ tourName: name })}
            characterLimit={MAX_TOUR_NAME_LENGTH}
          />
          <FieldGroup label="Stops" end={<Text variant="small">{tourStopsText(tourStops)}</Text>}>
            {tourStops.map((stop, index) => (
              <TourStopCard
                key={stop.id}
                stop={stop}
                stopNumber={index + 1}
                onChange={(changes) => change(stop.id, changes)}
                onRemove={
                  tourStops.length > 1
                    ? () => set({ tourStops: tourStops.filter(({ id }) => id !== stop.id) })
                    : undefined
                }
              />
            ))}
          </FieldGroup>
          <Button
            kind="ghost"
            icon="plus-circle"
            label="Add stop"
            onPress={() => set({ tourStops: [...tourStops, createTourStop()] })}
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
