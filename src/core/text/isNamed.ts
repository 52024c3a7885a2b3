/** As names are remembered: without accents, and whichever apostrophe a phone writes. */
const plain = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[\u0300-\u036f'‘’`´]/g, '')
    .toLowerCase();

/** Whether one of the names holds what was typed. */
export function isNamed(names: (string | null | undefined)[], typed: string) {
  const wanted = plain(typed.trim());
  return names.some((name) => plain(name ?? '').includes(wanted));
}
