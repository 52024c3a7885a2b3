import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, showRefusedWords } from '../../core/backend/requests';
import { mergeChanges } from '../../core/mergeChanges';
import type { Row } from '../records';

export type PageBlock = Pick<
  Row<'business_page_blocks'>,
  'id' | 'business_id' | 'block_type' | 'position' | 'config' | 'visible'
>;

/** Reads and writes the store page of a business, which consists of blocks. */
export const StoreManager = {
  /** Returns the blocks in page order. */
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
   * Stores a block under its client-generated ID, so a retry doesn't add a second one. For an existing block,
   * only settings that differ from `start` are written, so that edits from another device aren't overwritten.
   * Returns the stored settings or null.
   */
  async save(block: PageBlock, start: object = {}) {
    const { data } = await callStore('StoreManager.save', async () => {
      const blocks = () => backendClient.from('business_page_blocks');
      const response = await blocks().select('config').eq('id', block.id).maybeSingle();
      if (response.error) return response;
      if (!response.data) return blocks().upsert(block, { onConflict: 'id' }).select('config');
      const config = mergeChanges(response.data.config, start, block.config);
      return blocks().update({ config }).eq('id', block.id).select('config');
    }).then(showRefusedWords);
    return data?.[0]?.config ?? null;
  },

  remove: (blockId: string) =>
    callWrite('StoreManager.remove', () =>
      backendClient.from('business_page_blocks').delete().eq('id', blockId),
    ),

  /** Stores the new order of all blocks in one transaction. */
  order: (blockIds: string[]) =>
    callWrite('StoreManager.order', () => backendClient.rpc('reorder_page_blocks', { p_ids: blockIds })),

  setTheme: (businessId: string, theme: string) =>
    callWrite('StoreManager.setTheme', () =>
      backendClient
        .from('business_profiles')
        .update({ store_theme: theme })
        .eq('id', businessId)
        .select('id'),
    ),

  /** Publishes the page under a unique slug. Returns "taken" if another store uses it. */
  async publish(businessId: string, slug: string): Promise<'published' | 'taken' | 'failed'> {
    const { isStored, error } = await callStore('StoreManager.publish', () =>
      backendClient.rpc('publish_store', { p_biz_id: businessId, p_slug: slug }),
    );
    return isStored ? 'published' : error?.code === '23505' ? 'taken' : 'failed';
  },
};
