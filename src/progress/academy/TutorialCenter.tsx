import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { haptics } from '../../device/haptics';
import type { DoorProps } from '../../shell/doors';
import { useTutorial } from '../../shell/tutorials/TutorialProvider';
import { TUTORIAL_CATEGORIES, TUTORIALS } from '../../shell/tutorials/tutorials';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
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
import { ALL, lookOf, shelvesOf } from './shelves';
import { TutorialCard } from './TutorialCard';

const CHIPS = [
  { key: ALL, label: 'All Tutorials' },
  ...TUTORIAL_CATEGORIES.map((name) => ({ key: name, label: name, ...lookOf(name) })),
];
/** Two tutorials side by side. */
const WIDE = 860;

/** The last search and category of a centre that keeps them; starting a tutorial closes it. */
const kept = { search: '', category: ALL };

/** Every tutorial there is, by category: what is next stands out, what is done steps back. */
export default function TutorialCenter({ keepsFilter = false, onClose }: DoorProps<'tutorials'>) {
  const roles = useRoles();
  const { cards: isWide } = useWindow();
  const { isCompleted, openTutorial, resetAll } = useTutorial();
  const [{ search, category }, setFilter] = useState(() =>
    keepsFilter ? { ...kept } : { search: '', category: ALL },
  );
  const put = (change: Partial<typeof kept>) => {
    setFilter((now) => ({ ...now, ...change }));
    if (keepsFilter) Object.assign(kept, change);
  };
  const [isBannerGone, setBannerGone] = useState(false);

  const done = TUTORIALS.filter(({ id }) => isCompleted(id)).length;
  const next = TUTORIALS.find(({ id }) => !isCompleted(id))?.id;
  const shelves = shelvesOf(category, search);
  const isWhole = category === ALL && search === '';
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
      width={WIDE}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <View style={styles.words}>
            <Text variant="sheetTitle">Zuzez Academy</Text>
            <Text variant="caption" color="primaryInk">
              Master every move in Dav Orozo
            </Text>
          </View>
          {(!isWhole || isBannerGone) && (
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
        onScroll={({ nativeEvent }) => setBannerGone(nativeEvent.contentOffset.y > BANNER)}
        contentContainerStyle={styles.page}
      >
        <View style={styles.banner}>
          {isWhole && <ProgressBanner completed={done} total={TUTORIALS.length} />}
        </View>
        <View style={[styles.finder, { backgroundColor: roles.surface, borderBottomColor: roles.line }]}>
          <SearchField
            placeholder="Search the Academy..."
            value={search}
            onChangeText={(text) => put({ search: text })}
          />
          <ChipRow
            label="Category"
            all={ALL}
            options={CHIPS}
            value={category}
            onChange={(next) => put({ category: next })}
            bleed={SPACING.lg}
          />
        </View>
        <View style={styles.shelves}>
          {isWhole && <QuickStart onStart={start} />}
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
          {isWhole && (
            <Pill small icon="refresh-cw" label="Reset progress" onPress={reset} style={styles.reset} />
          )}
        </View>
      </ScrollView>
    </Sheet>
  );
}

/** About as high as it is. */
const BANNER = 40;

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
