interface CategorizedItem {
  category?: string | null;
  categories?: readonly string[] | null;
}

/** By its main category or any further one; null stands for every kind. */
export const matchesCategories = (
  { category, categories }: CategorizedItem,
  kinds: ReadonlySet<string> | null,
) => !kinds || [category, ...(categories ?? [])].some((key) => !!key && kinds.has(key.toLowerCase()));
