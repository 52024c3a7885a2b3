/*
 * Holds the state behind the store editor: one hook for the blocks of the page, one for its slug,
 * theme and publication. Block changes are shown first and then stored under one shared key; if
 * storing fails, the undo step reverses what was shown. Saving a form is the exception and shows
 * its result after the write. A change made while the page is loading can't be applied to it, so
 * it is noted and answered with a refetch. Publishing copies what was stored into the hub's
 * business object, from which the stored slug and visibility are read.
 */
import { useEffect, useRef, useState } from 'react';
import { confirmAction } from '../../core/confirm';
import { useDraft } from '../../core/hooks/useDraft';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { STORE_PAGES_URL } from '../../core/settings/settings';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { type PageBlock, StoreManager } from '../../data/business/storeManager';
import { clearIdempotencyId, getIdempotencyId } from '../../data/kit/idempotencyId';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { useResumeCount } from '../../ui/useResumeCount';
import type { BusinessHub } from '../hub/businessHub';
import { toSlug } from './blockConfig';
import { BLOCK_DEFAULT_CONFIG, type BlockConfig, type BlockType } from './blockTypes';

const storeCacheKey = (businessId: string) => `store:${businessId}`;

/** Fetches the blocks; falls back to the local cache. */
async function readStorePage(businessId: string) {
  // A falsy result counts as a failed read, while an empty array is a valid page without blocks
  // and doesn't fall through to the cache.
  const blocks = await StoreManager.read(businessId);
  if (blocks) return { blocks, isOld: false };
  // Cached blocks are marked old, which later triggers a reload when online and keeps them from
  // being saved back. Without a cached copy the read returns undefined.
  const cached = await OwnPageCache.getStale<PageBlock[]>(storeCacheKey(businessId));
  return cached ? { blocks: cached, isOld: true } : undefined;
}

/** Storage key of a new block's id. A retry reuses the id together with the draft. */
const unsavedBlockKey = (block: Pick<PageBlock, 'business_id' | 'block_type'>) =>
  `block:${block.business_id}:${block.block_type}`;

/**
 * Orders a copy by the place of each id in the list and renumbers the positions from 0. With ids
 * [c, a, b], block c gets position 0, a gets 1 and b gets 2. An id that isn't in the list has
 * index -1 and lands in front.
 */
const sortBlocks = (blocks: PageBlock[], ids: string[]) =>
  [...blocks]
    .sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))
    .map((block, position) => ({ ...block, position }));

/** State of the store editor. Changes are stored at once, in sequence. */
export function useStorePage({ business }: BusinessHub) {
  const { state, value, reload, change } = useRead(
    business.id,
    () => readStorePage(business.id),
    String(useResumeCount()), // refetch on resume: another device may have changed the page
  );
  // The block whose form is open. It is a copy of its own, so it survives when an undo takes the
  // block out of the list.
  const [editing, setEditing] = useState<PageBlock | null>(null);
  const storeChange = useOptimisticWrite();
  // A ref rather than state: it is set and read within one running write, where a state value
  // would still be that of the earlier render.
  const isMissed = useRef(false);
  const blocks = value?.blocks ?? [];
  useWhenOnline(() => value?.isOld && reload());
  useEffect(() => {
    // Old blocks came from this cache, so only those read from the server are written to it.
    if (value && !value.isOld) void OwnPageCache.save(storeCacheKey(business.id), value.blocks);
  }, [value, business.id]);
  // Takes a function instead of a finished list, so each change builds on the blocks present at
  // that moment and not on those of the render in which it started.
  const show = (make: (now: PageBlock[]) => PageBlock[]) => {
    if (!change((page) => ({ ...page, blocks: make(page.blocks) }))) isMissed.current = true;
  };
  /** Refetches the page if a change was ignored because the page was loading. */
  const refetchIfMissed = () => {
    if (isMissed.current) reload();
    isMissed.current = false;
  };
  // Wraps the write so that the check for ignored changes comes after storing. A refetch before
  // that could return the page without the new change.
  const write: typeof storeChange = async (step) => {
    const isStored = await storeChange(step);
    refetchIfMissed();
    return isStored;
  };
  // Curried: given an id, it returns the step that show expects. Both a failed add and a removal
  // use it.
  const without = (id: string) => (now: PageBlock[]) => now.filter((block) => block.id !== id);

  return {
    state,
    isOld: !!value?.isOld,
    isThere: !!value,
    reload,
    blocks,
    editing,
    edit: setEditing,

    async add(type: BlockType) {
      const newBlock = { business_id: business.id, block_type: type };
      // The id is fetched before anything is shown, because the displayed block, the stored block
      // and the undo step must all carry the same one.
      const pendingId = await getIdempotencyId(unsavedBlockKey(newBlock));
      const block: PageBlock = {
        ...newBlock,
        id: blocks.some(({ id }) => id === pendingId) ? newId() : pendingId,
        position: Math.max(-1, ...blocks.map(({ position }) => position)) + 1,
        config: BLOCK_DEFAULT_CONFIG[type] as PageBlock['config'],
        visible: true,
      };
      // Opens the form at once, without waiting for the write. If the write fails, the form still
      // holds the block, and saving it can store it after all.
      setEditing(block);
      const isStored = await write({
        key: 'page',
        // The position was computed as the highest plus one: positions 0, 1 and 4 give 5. On an
        // empty page the -1 makes the first position 0.
        apply: () => show((now) => [...now, block]),
        write: () => StoreManager.save(block),
        undo: () => show(without(block.id)),
        message: 'The block could not be added.',
      });
      // Cleared after success only. After a failure the id remains, so the next attempt at this
      // block type reuses it.
      if (isStored) void clearIdempotencyId(unsavedBlockKey(block));
    },

    /** Returns whether the block was stored; its form stays open until then. */
    async save(block: PageBlock, config: BlockConfig, start: BlockConfig) {
      // A copy, because its config is replaced below by the merged one and the caller's block must
      // stay as it was.
      const next = { ...block, config: config as PageBlock['config'] };
      const isStored = await write({
        key: 'page',
        // Nothing to show yet: the open form already displays what was typed.
        apply: () => {},
        async write() {
          // The config the form started from goes along, and the call gives back a merged config.
          // That result is kept for display, since it can differ from what was typed here. A falsy
          // result counts as a failure.
          const merged = await StoreManager.save(next, start);
          if (merged) next.config = merged;
          return merged;
        },
        // Nothing was shown, so there is nothing to take back.
        undo: () => {},
        message: 'The block could not be saved. Please try again.',
      });
      if (!isStored) return false;
      // The block is missing from the list if its add failed and was undone. This save has then
      // completed the add, so its reserved id is released.
      if (!blocks.some(({ id }) => id === next.id)) void clearIdempotencyId(unsavedBlockKey(next));
      // For a listed block just the config is replaced, which preserves a position changed by a
      // move in the meantime. A block that isn't listed is appended.
      show((now) =>
        now.some(({ id }) => id === next.id)
          ? now.map((existingBlock) =>
              existingBlock.id === next.id ? { ...existingBlock, config: next.config } : existingBlock,
            )
          : [...now, next],
      );
      // Needed a second time: the check inside write ran before this change was shown, so it
      // couldn't notice that it was ignored.
      refetchIfMissed();
      return true;
    },

    async remove(block: PageBlock) {
      const isConfirmed = await confirmAction({
        title: 'Delete Block',
        message: 'Remove this block from your store?',
        action: 'Delete',
      });
      if (!isConfirmed) return;
      // The order is remembered before the removal. If b is removed from [a, b, c] and that fails,
      // undo appends it as [a, c, b] and this list sorts it back into the middle.
      const order = blocks.map(({ id }) => id);
      void write({
        key: 'page',
        apply: () => show(without(block.id)),
        write: () => StoreManager.remove(block.id),
        undo: () => show((now) => sortBlocks([...now, block], order)),
        message: 'The block could not be deleted.',
      });
    },

    async move(block: PageBlock, by: -1 | 1) {
      // The new order is built by taking the id out and inserting it one place further. Moving b
      // down in [a, b, c]: from is 1, the rest is [a, c], and inserting at 2 gives [a, c, b].
      const before = blocks.map(({ id }) => id);
      const from = before.indexOf(block.id);
      const after = before.filter((id) => id !== block.id);
      after.splice(from + by, 0, block.id);
      const isStored = await write({
        key: 'page',
        apply: () => show((now) => sortBlocks(now, after)),
        write: () => StoreManager.order(after),
        undo: () => show((now) => sortBlocks(now, before)),
        message: 'The new order could not be saved.',
      });
      if (isStored) return;
      // Refetch the order, because a block may have been deleted on another device.
      const storedBlocks = await StoreManager.read(business.id);
      // Replaces the order that undo restored with the stored one. If this read fails too, the
      // restored order stays.
      if (storedBlocks) show(() => storedBlocks);
    },
  };
}

/** Theme, URL and publication of the store page. */
export function useStorePublishing({ business, change, reload }: BusinessHub) {
  // A business without a slug counts as having an empty one, so the comparison with the typed text
  // works.
  const storedSlug = business.store_slug ?? '';
  const [slug, setSlug] = useState(storedSlug);
  const [theme, setTheme] = useState(business.store_theme);
  const [isPublishing, setPublishing] = useState(false);
  const [error, setError] = useState('');
  const write = useOptimisticWrite();
  // The draft holds a slug only while it differs from the stored one. An empty draft therefore
  // restores the stored slug.
  const { clearDraft } = useDraft(
    `draft:store:${business.id}`,
    () => (slug === storedSlug ? {} : { slug }),
    (draft: { slug?: string }) => setSlug(draft.slug ?? storedSlug),
  );
  // Update the business in the dashboard too; refetch if it is being loaded.
  const updateBusiness = (changes: Partial<typeof business>) => {
    if (!change((now) => ({ ...now, ...changes }))) reload();
  };

  async function publish() {
    // What was typed is converted first and checked afterwards, so input that leaves nothing
    // usable is rejected like an empty field.
    const address = toSlug(slug);
    if (!address) return setError('Please set a store URL slug first.');
    setError('');
    setPublishing(true);
    const result = await StoreManager.publish(business.id, address);
    // Reset before the result is looked at, so the busy state ends on each of the paths below.
    setPublishing(false);
    if (result === 'taken') return setError('Another store has this URL. Choose one of your own.');
    if (result === 'failed') return setError('Could not publish store. Please try again.');
    haptics.success();
    // From here on the page is published. The field takes the converted address, and the business
    // gets the same value, so both agree and no draft is left to keep.
    clearDraft();
    setSlug(address);
    updateBusiness({ store_slug: address, store_enabled: true });
    if (STORE_PAGES_URL) showToast('Published! 🎉', 'success');
  }

  return {
    slug,
    setSlug,
    theme,
    async choose(id: string) {
      // The theme of this render is kept for undo. The business is updated after storing, so a
      // failed choice never reaches it.
      const before = theme;
      const isStored = await write({
        apply: () => setTheme(id),
        write: () => StoreManager.setTheme(business.id, id),
        undo: () => setTheme(before),
        message: 'The colours could not be saved.',
      });
      if (isStored) updateBusiness({ store_theme: id });
    },
    isPublishing,
    error,
    publish: () => void publish(),
    /** Current visibility of the page, as a text. */
    visibilityText: !business.store_enabled
      ? 'Nobody else sees this page yet.'
      : STORE_PAGES_URL
        ? `Your store is live at ${STORE_PAGES_URL.replace(/^https?:\/\//, '')}/${storedSlug}`
        : "Saved. The public page isn't online yet.",
  };
}
