/**
 * Normalizes a name for searches. Ignores case, accents, spaces and punctuation, so that "hip hop" finds
 * "Hip-Hop".
 */
export const normalizeName = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[\u0300-\u036f'‘’`´\s._-]/g, '')
    .toLowerCase();

/** Returns whether one of the names contains the search text. Ignores a leading "@". */
export function matchesName(names: (string | null | undefined)[], searchText: string) {
  const normalizedSearch = normalizeName(searchText.trim().replace(/^@/, ''));
  return names.some((name) => normalizeName(name ?? '').includes(normalizedSearch));
}
