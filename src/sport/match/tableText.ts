/** Where a sport has no columns of its own. */
export const USUAL_COLUMNS = ['P', 'W', 'L', 'Pts'];

/** What explains the rest. */
const QUIET = new Set(['P', 'GP', 'GF', 'GA', 'PF', 'PA', 'SW', 'SL', 'GW', 'GL']);
export const isQuiet = (column: string) => QUIET.has(column);

const SIGNED = new Set(['GD', 'PD', 'NRR']);

/** What a line says in a column: "GD" is its `gd`, with its sign. */
export function figureIn(line: object, column: string): string {
  const stored = line as Record<string, unknown>;
  const key = column.toLowerCase();
  const value = stored[key] ?? stored[`stat_${key}`];
  if (value === null || value === undefined) return '—';
  const figure = Number(value);
  if (Number.isNaN(figure)) return String(value);
  const digits = Number.isInteger(figure)
    ? String(Math.abs(figure))
    : Math.abs(figure).toFixed(figure < 10 ? 2 : 1);
  return (figure < 0 ? '−' : SIGNED.has(column) && figure > 0 ? '+' : '') + digits;
}

/** "ZCO", and "ROV" for a team that gave itself no short name. */
export const shortName = (name: string, short?: string | null) =>
  (short?.trim() || name.trim().slice(0, 3)).toUpperCase();

/** What rank, crest and a whole name need. */
const NAME = 200;

export interface Fit {
  /** Teams stand there by their whole name. */
  isNamed: boolean;
  isTight: boolean;
}

/** How wide the parts of a table are, so that nine columns fit on a phone. */
export function fitOf(width: number, columns: number): Fit {
  const isNamed = width - columns * 30 >= NAME;
  const isTight = !isNamed && (columns > 8 || width < 340);
  return { isNamed, isTight };
}

/** What counts has most room, and what has a sign some more than the rest. */
export function widthOf(column: string, { isTight }: Fit) {
  if (column === 'Pts') return isTight ? 30 : 34;
  return (isTight ? 23 : 28) + (SIGNED.has(column) ? 7 : 0);
}
