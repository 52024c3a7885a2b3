/** The system's own font by the one name that every browser knows: looking for six others takes its time. */
export const FONT_FAMILY: string | undefined = 'system-ui';
/** Letters of one width. */
export const MONOSPACE_FONT = 'monospace';
