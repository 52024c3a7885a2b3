import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { haptics } from '../../device/haptics';
import type { ScreenProps } from '../../shell/screens';
import { useTutorial } from '../../shell/tutorials/TutorialProvider';
import { TUTORIAL_CATEGORIES, TUTORIALS } from '../../shell/tutorials/tutorials';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { EmptyState } from '../../ui/EmptyState';
import { IconButton } from '../../ui/IconButton';
import { closeThen } from '../../ui/overlay/closeThen';
import { Sheet } from '../../ui/overlay/Sheet';
import { Pill } from '../../ui/Pill';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { CategoryHeader } from './CategoryHeader';
import { ProgressBanner } from './ProgressBanner';
import { QuickStart } from './QuickStart';
import { TutorialCard } from './TutorialCard';
import { ALL_TUTORIALS, categoryStyleOf, groupTutorials } from './tutorialGroups';

const CATEGORY_OPTIONS = [
  { key: ALL_TUTORIALS, label: 'All Tutorials' },
  ...TUTORIAL_CATEGORIES.map((name) => ({ key: name, label: name, ...categoryStyleOf(name) })),
];
const TWO_COLUMN_MIN_WIDTH = 860;

/** Last search and category. Starting a tutorial closes the screen, so it restores them. */
const savedFilter = { search: '', category: ALL_TUTORIALS };

/** All tutorials by category; the next one is highlighted, completed ones are dimmed. */
export default function TutorialCenter({ keepsFilter = false, onClose }: ScreenProps<'tutorials'>) {
  const colors = useColors();
  const { hasSheetCards: isWide } = useWindow();
  const { isCompleted, openTutorial, resetAll } = useTutorial();
  const [{ search, category }, setFilter] = useState(() =>
    keepsFilter ? { ...savedFilter } : { search: '', category: ALL_TUTORIALS },
  );
  const updateFilter = (change: Partial<typeof savedFilter>) => {
    setFilter((now) => ({ ...now, ...change }));
    if (keepsFilter) Object.assign(savedFilter, change);
  };
  const [isBannerGone, setBannerGone] = useState(false);

  const done = TUTORIALS.filter(({ id }) => isCompleted(id)).length;
  const next = TUTORIALS.find(({ id }) => !isCompleted(id))?.id;
  const shelves = groupTutorials(category, search);
  const isUnfiltered = category === ALL_TUTORIALS && search === '';
  const start = (id: string) => closeThen(onClose, () => void openTutorial(id));
  const reset = () => {
    resetAll();
    haptics.success();
  };

  return (
    <Sheet
      label="Zuzez Academy"
      scroll={false}
      padded={false}
      width={TWO_COLUMN_MIN_WIDTH}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <View style={styles.words}>
            <Text variant="sheetTitle">Zuzez Academy</Text>
            <Text variant="caption" color="primaryInk">
              Master every move in Dav Orozo
            </Text>
          </View>
          {(!isUnfiltered || isBannerGone) && (
            <Text variant="row" color="primaryInk" aria-label={`${done} of ${TUTORIALS.length} completed`}>
              {`${done}/${TUTORIALS.length}`}
            </Text>
          )}
          <IconButton icon="x" label="Close" onPress={onClose} />
        </View>
      }
    >
      <ScrollView
        stickyHeaderIndices={[1]}
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={50}
        onScroll={({ nativeEvent }) => setBannerGone(nativeEvent.contentOffset.y > BANNER_HEIGHT)}
        contentContainerStyle={styles.page}
      >
        <View style={styles.banner}>
          {isUnfiltered && <ProgressBanner completed={done} total={TUTORIALS.length} />}
        </View>
        <View style={[styles.finder, { backgroundColor: colors.surface, borderBottomColor: colors.line }]}>
          <SearchField
            placeholder="Search the Academy..."
            value={search}
            onChangeText={(text) => updateFilter({ search: text })}
          />
          <ChipRow
            label="Category"
            all={ALL_TUTORIALS}
            options={CATEGORY_OPTIONS}
            value={category}
            onChange={(next) => updateFilter({ category: next })}
            bleed={SPACING.lg}
          />
        </View>
        <View style={styles.shelves}>
          {isUnfiltered && <QuickStart onStart={start} />}
          {shelves.map(({ category: name, tutorials }) => (
            <View key={name} role="region" aria-label={name} style={styles.shelf}>
              <CategoryHeader
                category={name}
                count={tutorials.length}
                doneCount={tutorials.filter(({ id }) => isCompleted(id)).length}
              />
              <View style={isWide && styles.columns}>
                {tutorials.map((tutorial) => (
                  <View key={tutorial.id} style={[styles.card, isWide && styles.half]}>
                    <TutorialCard
                      tutorial={tutorial}
                      isDone={isCompleted(tutorial.id)}
                      isNext={tutorial.id === next}
                      onStart={start}
                    />
                  </View>
                ))}
              </View>
            </View>
          ))}
          {shelves.length === 0 && <EmptyState icon="search" title={`No Academy moves match "${search}"`} />}
          {isUnfiltered && (
            <Pill small icon="refresh-cw" label="Reset progress" onPress={reset} style={styles.reset} />
          )}
        </View>
      </ScrollView>
    </Sheet>
  );
}

const BANNER_HEIGHT = 40;

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingTop: SPACING.lg,
    paddingBottom: ROW_GAP,
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.md,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  page: { paddingBottom: 48 },
  banner: { paddingHorizontal: SPACING.lg },
  finder: {
    gap: ROW_GAP,
    paddingTop: SPACING.md,
    paddingBottom: ROW_GAP,
    paddingHorizontal: SPACING.lg,
    borderBottomWidth: 1,
  },
  shelves: { gap: SPACING.lg, paddingTop: SPACING.md, paddingHorizontal: SPACING.lg },
  shelf: { gap: SPACING.sm },
  columns: { flexDirection: 'row', flexWrap: 'wrap', columnGap: ROW_GAP },
  card: { paddingVertical: SPACING.xs },
  half: { width: '49%' },
  reset: { alignSelf: 'center' },
});
