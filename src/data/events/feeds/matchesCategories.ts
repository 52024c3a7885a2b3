interface CategorizedItem {
  category?: string | null;
  categories?: readonly string[] | null;
}

/** Returns whether one of the item's categories is in `kinds`; null matches every item. */
export const matchesCategories = (
  { category, categories }: CategorizedItem,
  kinds: ReadonlySet<string> | null,
) => !kinds || [category, ...(categories ?? [])].some((key) => !!key && kinds.has(key.toLowerCase()));
