/*
 * Puts the component demos on one scrolling page with a row of chips for the theme and another for
 * the part on show. The theme choice goes through useTheme, while the part is local state that
 * picks one demo out of a table. Only that demo is mounted, so switching parts discards whatever
 * state the previous one had.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { GENDERS, GUTTER, PAGE_BOTTOM_SPACE, SPACING, THEMES, useColors, useTheme } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { BrandWordmark } from '../../ui/BrandWordmark';
import { ChipRow } from '../../ui/ChipRow';
import { Column } from '../../ui/Column';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { ButtonsDemo } from './ButtonsDemo';
import { FieldsDemo } from './FieldsDemo';
import { ListsDemo } from './ListsDemo';
import { MediaDemo } from './MediaDemo';
import { MotionDemo } from './MotionDemo';
import { OverlaysDemo } from './OverlaysDemo';
import { StatesDemo } from './StatesDemo';

/**
 * Flattens the themes of all genders into one list of chips. Each entry keeps its gender and its
 * index within that gender's list, because changeTheme wants those two while a chip reports only
 * its key. The second theme of any gender has index 1, wherever it lands in the flat list.
 */
const themes = Object.values(GENDERS).flatMap((gender) =>
  THEMES[gender].map((theme, index) => ({
    key: theme.id,
    label: theme.name,
    color: theme.primary,
    gender,
    index,
  })),
);

/**
 * Adding an entry is enough to add a part: the chips follow this order, and the Part type comes
 * from the keys.
 */
const PARTS = {
  buttons: { label: 'Buttons', Demo: ButtonsDemo },
  fields: { label: 'Fields', Demo: FieldsDemo },
  lists: { label: 'Lists', Demo: ListsDemo },
  states: { label: 'States', Demo: StatesDemo },
  motion: { label: 'Motion', Demo: MotionDemo },
  media: { label: 'Media', Demo: MediaDemo },
  overlays: { label: 'Overlays', Demo: OverlaysDemo },
};
/**
 * Object.keys is typed as plain strings, so the chip options are cast to this to keep setPart
 * typed.
 */
type Part = keyof typeof PARTS;

/** Shows every UI component in all states and themes. */
export default function KitPage() {
  const colors = useColors();
  const { currentTheme, changeTheme } = useTheme();
  const [part, setPart] = useState<Part>('buttons');
  // Needs the capital letter, since JSX reads a lower-case tag as a built-in element and not as a
  // variable.
  const { Demo } = PARTS[part];
  return (
    <ScreenContainer>
      <ScrollView contentContainerStyle={styles.page}>
        <Column style={styles.column}>
          <View style={styles.head}>
            <BrandLogo size={36} />
            <BrandWordmark />
          </View>
          <ChipRow
            label="Theme"
            options={themes}
            value={currentTheme.id}
            onChange={(id) => {
              // Finds a match because the chips are built from this same list. Ids have to be
              // unique across genders, or the first match would win.
              const selectedTheme = themes.find((theme) => theme.key === id)!;
              changeTheme(selectedTheme.gender, selectedTheme.index);
            }}
          />
          <ChipRow
            view
            label="Part"
            options={(Object.keys(PARTS) as Part[]).map((key) => ({ key, label: PARTS[key].label }))}
            value={part}
            onChange={setPart}
          />
          <View style={[styles.demo, { borderTopColor: colors.line }]}>
            <Demo />
          </View>
        </Column>
      </ScrollView>
    </ScreenContainer>
  );
}

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_BOTTOM_SPACE },
  column: { gap: SPACING.sm, paddingTop: SPACING.md },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: GUTTER,
    marginBottom: SPACING.sm,
  },
  demo: { gap: 16, paddingHorizontal: GUTTER, paddingTop: 16, borderTopWidth: 1 },
});
