/** Where a sport has no columns of its own. */
export const DEFAULT_COLUMNS = ['P', 'W', 'L', 'Pts'];

/** What explains the rest. */
const SECONDARY_COLUMNS = new Set(['P', 'GP', 'GF', 'GA', 'PF', 'PA', 'SW', 'SL', 'GW', 'GL']);
export const isSecondaryColumn = (column: string) => SECONDARY_COLUMNS.has(column);

const SIGNED_COLUMNS = new Set(['GD', 'PD', 'NRR']);

/** What a line says in a column: "GD" is its `gd`, with its sign. */
export function standingsCellText(standing: object, column: string): string {
  const values = standing as Record<string, unknown>;
  const key = column.toLowerCase();
  const value = values[key] ?? values[`stat_${key}`];
  if (value === null || value === undefined) return '—';
  const number = Number(value);
  if (Number.isNaN(number)) return String(value);
  const digits = Number.isInteger(number)
    ? String(Math.abs(number))
    : Math.abs(number).toFixed(number < 10 ? 2 : 1);
  return (number < 0 ? '−' : SIGNED_COLUMNS.has(column) && number > 0 ? '+' : '') + digits;
}

/** "ZCO", and "ROV" for a team that gave itself no short name. */
export const shortTeamName = (name: string, short?: string | null) =>
  (short?.trim() || name.trim().slice(0, 3)).toUpperCase();

/** What rank, crest and a whole name need. */
const FULL_NAME_WIDTH = 200;

export interface TableLayout {
  /** Teams stand there by their whole name. */
  hasFullNames: boolean;
  isCompact: boolean;
}

/** How wide the parts of a table are, so that nine columns fit on a phone. */
export function tableLayoutOf(width: number, columns: number): TableLayout {
  const isNamed = width - columns * 30 >= FULL_NAME_WIDTH;
  const isTight = !isNamed && (columns > 8 || width < 340);
  return { hasFullNames: isNamed, isCompact: isTight };
}

/** What counts has most room, and what has a sign some more than the rest. */
export function columnWidthOf(column: string, { isCompact }: TableLayout) {
  if (column === 'Pts') return isCompact ? 30 : 34;
  return (isCompact ? 23 : 28) + (SIGNED_COLUMNS.has(column) ? 7 : 0);
}
