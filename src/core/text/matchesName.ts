/** As names are remembered and said: "Bongani Mthembu" is bongani.mthembu, "hip hop" Hip-Hop and "cafe" Café’s. */
export const normalizeName = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[\u0300-\u036f'‘’`´\s._-]/g, '')
    .toLowerCase();

/** Whether one of the names holds what was typed; "@naledi" is hers too. */
export function matchesName(names: (string | null | undefined)[], searchText: string) {
  const normalizedSearch = normalizeName(searchText.trim().replace(/^@/, ''));
  return names.some((name) => normalizeName(name ?? '').includes(normalizedSearch));
}
