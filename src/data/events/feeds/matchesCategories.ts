interface CategorizedItem {
  category?: string | null;
  categories?: readonly string[] | null;
}

/** Compares the main category and all others; null matches every event. */
export const matchesCategories = (
  { category, categories }: CategorizedItem,
  kinds: ReadonlySet<string> | null,
) => !kinds || [category, ...(categories ?? [])].some((key) => !!key && kinds.has(key.toLowerCase()));
