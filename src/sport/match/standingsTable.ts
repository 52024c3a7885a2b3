/** Columns for sports that don't define their own. */
export const DEFAULT_STANDINGS_COLUMNS = ['P', 'W', 'L', 'Pts'];

/** Columns shown in muted text. */
const SECONDARY_COLUMNS = new Set(['P', 'GP', 'GF', 'GA', 'PF', 'PA', 'SW', 'SL', 'GW', 'GL']);
export const isSecondaryColumn = (column: string) => SECONDARY_COLUMNS.has(column);

const SIGNED_COLUMNS = new Set(['GD', 'PD', 'NRR']);

/** Returns the text of a cell. The column "GD" shows the property `gd` with its sign. */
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

/** Returns the team's short name, or the first three letters: "ZCO", "ROV". */
export const shortTeamName = (name: string, short?: string | null) =>
  (short?.trim() || name.trim().slice(0, 3)).toUpperCase();

/** Width of rank, crest and full name. */
const FULL_NAME_WIDTH = 200;

export interface TableLayout {
  hasFullNames: boolean;
  isCompact: boolean;
}

/** Returns the table's layout, so that nine columns fit on a phone. */
export function tableLayoutOf(width: number, columns: number): TableLayout {
  const hasFullNames = width - columns * 30 >= FULL_NAME_WIDTH;
  const isCompact = !hasFullNames && (columns > 8 || width < 340);
  return { hasFullNames, isCompact };
}

/** Returns a column's width: points are widest, signed numbers a little wider than the rest. */
export function columnWidthOf(column: string, { isCompact }: TableLayout) {
  if (column === 'Pts') return isCompact ? 30 : 34;
  return (isCompact ? 23 : 28) + (SIGNED_COLUMNS.has(column) ? 7 : 0);
}
