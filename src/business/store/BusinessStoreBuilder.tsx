/*
 * Puts together the editor of a store page: address and theme on top, the blocks below, a
 * publishing bar at the bottom and two dialogs. One hook supplies the blocks and the actions on
 * them, another the address, theme and publishing; the component itself holds just two switches,
 * for the preview and the add dialog. Controls call the hooks, and the page renders again from
 * what they return. Until there is a store to show, an error or a loading placeholder takes the
 * editor's place.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { alpha, GUTTER, RADIUS, ROW_GAP, SPACING, ThemeOverride, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { PressableScale } from '../../ui/PressableScale';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import type { HubTabProps } from '../hub/businessHub';
import { AddBlockModal } from './AddBlockModal';
import { BlockEditorModal } from './BlockEditorModal';
import { BlockPreviewCard } from './BlockPreviewCard';
import { PublishBar } from './PublishBar';
import { StoreThemePicker } from './StoreThemePicker';
import { storeThemeOf } from './storeThemes';
import { useStorePage, useStorePublishing } from './useStorePage';

/** Editor of the business's store page. */
export default function BusinessStoreBuilder({ hub }: HubTabProps) {
  const colors = useColors();
  const store = useStorePage(hub);
  // The whole result is also spread into PublishBar, so `visibilityText`, `error`, `isPublishing`
  // and `publish` must keep these names.
  const publishing = useStorePublishing(hub);
  // Hides the controls of the cards and the add button. The address, the theme chips and the
  // publishing bar stay usable in both modes.
  const [isPreview, setPreview] = useState(false);
  const [isAdding, setAdding] = useState(false);
  // `editing` is the block whose editor is open. It is set through `store.edit(block)` and cleared
  // through `store.edit(null)`, so the dialog has no open flag of its own.
  const { blocks, editing } = store;
  // Colours of the chosen store theme. They apply to the block list through ThemeOverride, while
  // the controls around it keep the app's own colours.
  const colours = storeThemeOf(publishing.theme);

  // Replaces the editor only while there is no store to show. When a load fails but a store is
  // already there, the code goes on to the editor, which puts a retry notice above the content, so
  // the blocks stay in view.
  if (!store.isThere)
    return store.state === 'error' ? (
      <ErrorState
        title="Your store could not be loaded"
        message="Check your connection and try again."
        onRetry={store.reload}
      />
    ) : (
      <View role="status" aria-busy aria-label="Loading your store" style={styles.page}>
        <Skeleton height={160} radius={RADIUS.card} />
        <Skeleton height={80} radius={RADIUS.card} />
        <Skeleton height={80} radius={RADIUS.card} />
        <Skeleton height={80} radius={RADIUS.card} />
      </View>
    );

  // The bar and the dialogs are siblings of the scroll view, so the bar stays in place while the
  // blocks scroll. Both dialogs are mounted only while open and therefore start with new local
  // state each time; the `key` on the block editor ensures the same if `editing` changes straight
  // from one block to another.
  return (
    <View style={styles.whole}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={styles.whole}
        contentContainerStyle={styles.page}
      >
        {(store.isOld || store.state === 'error') && (
          <InlineError title="Could not load the latest" onRetry={store.reload} />
        )}
        <View style={styles.top}>
          <TextField
            hideLabel
            label="Store URL"
            icon="link-2"
            placeholder="store-url-slug"
            autoCapitalize="none"
            autoCorrect={false}
            characterLimit={200}
            hasError={!!publishing.error}
            value={publishing.slug}
            onChangeText={publishing.setSlug}
            style={styles.address}
          />
          <Button
            kind={isPreview ? 'soft' : 'secondary'}
            icon={isPreview ? 'edit-2' : 'eye'}
            label={isPreview ? 'Edit' : 'Preview'}
            onPress={() => setPreview(!isPreview)}
            style={styles.switch}
          />
        </View>
        <StoreThemePicker selectedId={publishing.theme} onChoose={(id) => void publishing.choose(id)} />
        {blocks.length ? (
          <ThemeOverride theme={colours}>
            <View
              role="list"
              aria-label="Blocks of your store"
              style={[
                styles.blocks,
                { backgroundColor: colours.background, borderColor: alpha(colours.primary, 0.4) },
              ]}
            >
              {blocks.map((block, index) => (
                <BlockPreviewCard
                  key={block.id}
                  block={block}
                  isFirst={index === 0}
                  isLast={index === blocks.length - 1}
                  isPreview={isPreview}
                  onEdit={() => store.edit(block)}
                  onDelete={() => void store.remove(block)}
                  onMove={(by) => void store.move(block, by)}
                />
              ))}
            </View>
          </ThemeOverride>
        ) : (
          <EmptyState
            icon="layout"
            title="Your store is blank"
            message="Add blocks to build your business storefront. Mix and match blocks to create a professional, conversion-optimised page."
          />
        )}
        {!isPreview && (
          <PressableScale
            accessibilityLabel="Add block"
            onPress={() => setAdding(true)}
            style={[styles.add, { borderColor: colors.tintLine }]}
          >
            <Icon name="plus-circle" size={18} color="primaryInk" />
            <Text variant="row" color="primaryInk">
              ADD BLOCK
            </Text>
          </PressableScale>
        )}
      </ScrollView>
      <PublishBar {...publishing} />
      {isAdding && <AddBlockModal onClose={() => setAdding(false)} onAdd={(type) => void store.add(type)} />}
      {editing && (
        <BlockEditorModal
          key={editing.id}
          block={editing}
          onClose={() => store.edit(null)}
          onSave={(config, start) => store.save(editing, config, start)}
        />
      )}
    </View>
  );
}

/**
 * `minHeight: 0` lets the flex column become smaller than its content, which the scroll view needs
 * in order to scroll on the web. `overflow: 'hidden'` on the block list clips the cards to its
 * rounded corners.
 */
const styles = StyleSheet.create({
  whole: { flex: 1, minHeight: 0 },
  page: { gap: ROW_GAP, padding: GUTTER },
  top: { flexDirection: 'row', gap: ROW_GAP },
  switch: { minHeight: 48 },
  address: { flex: 1, minWidth: 0 },
  blocks: { borderWidth: 1, borderRadius: RADIUS.card, overflow: 'hidden' },
  add: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: RADIUS.glass,
  },
});
