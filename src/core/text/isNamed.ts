/** As names are remembered and said: "Bongani Mthembu" is bongani.mthembu, "hip hop" Hip-Hop and "cafe" Café’s. */
export const plainName = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[\u0300-\u036f'‘’`´\s._-]/g, '')
    .toLowerCase();

/** Whether one of the names holds what was typed; "@naledi" is hers too. */
export function isNamed(names: (string | null | undefined)[], typed: string) {
  const wanted = plainName(typed.trim().replace(/^@/, ''));
  return names.some((name) => plainName(name ?? '').includes(wanted));
}
