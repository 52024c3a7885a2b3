import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { mergeChanges } from '../../core/mergeChanges';
import type { Row } from '../records';

/** One block of a store page, as it is stored. */
export type PageBlock = Pick<
  Row<'business_page_blocks'>,
  'id' | 'business_id' | 'block_type' | 'position' | 'config' | 'visible'
>;

/** The page of a business, built of blocks. */
export const StoreManager = {
  /** From its top to its foot. */
  read: (businessId: string) =>
    callRead('StoreManager.read', () =>
      backendClient
        .from('business_page_blocks')
        .select('id, business_id, block_type, position, config, visible')
        .eq('business_id', businessId)
        .order('position')
        .order('created_at'),
    ),

  /**
   * Stores a block under the id it was given here, so that a retry adds no second one. Of a block that exists only the
   * settings that differ from `start` are written: another device may have moved it, or changed others. Returns the
   * stored settings, or null.
   */
  async save(block: PageBlock, start: object = {}) {
    const rows = await callStore('StoreManager.save', [
      async () => {
        const blocks = () => backendClient.from('business_page_blocks');
        const stored = await blocks().select('config').eq('id', block.id).maybeSingle();
        if (stored.error) return stored;
        if (!stored.data) return blocks().upsert(block, { onConflict: 'id' }).select('config');
        const config = mergeChanges(stored.data.config, start, block.config);
        return blocks().update({ config }).eq('id', block.id).select('config');
      },
    ]);
    return rows?.[0]?.config ?? null;
  },

  remove: (blockId: string) =>
    callWrite('StoreManager.remove', [
      () => backendClient.from('business_page_blocks').delete().eq('id', blockId),
    ]),

  /** The whole page in its new order, or nothing of it. */
  order: (blockIds: string[]) =>
    callWrite('StoreManager.order', [() => backendClient.rpc('reorder_page_blocks', { p_ids: blockIds })]),

  setTheme: (businessId: string, theme: string) =>
    callWrite('StoreManager.setTheme', [
      () =>
        backendClient
          .from('business_profiles')
          .update({ store_theme: theme })
          .eq('id', businessId)
          .select('id'),
    ]),

  /** Opens the page to everybody under an address of its own, which another store may have taken. */
  async publish(businessId: string, slug: string): Promise<'published' | 'taken' | 'failed'> {
    let isTaken = false;
    const isStored = await callWrite('StoreManager.publish', [
      async () => {
        const response = await backendClient.rpc('publish_store', { p_biz_id: businessId, p_slug: slug });
        isTaken = response.error?.code === '23505';
        return response;
      },
    ]);
    return isStored ? 'published' : isTaken ? 'taken' : 'failed';
  },
};
