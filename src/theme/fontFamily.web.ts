/**
 * `system-ui` is supported by every browser. A list of six fallback fonts took measurable time at startup.
 */
export const FONT_FAMILY: string | undefined = 'system-ui';
export const MONOSPACE_FONT = 'monospace';
