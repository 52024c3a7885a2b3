/** Stands in for the toolkit's table of old names (`metro.config.js`): these two are all that is still needed here. */
export default ({ userSelect, appearance, ...style }: Record<string, unknown>) => ({
  ...style,
  ...(userSelect !== undefined && { WebkitUserSelect: userSelect, userSelect }),
  ...(appearance !== undefined && { WebkitAppearance: appearance, appearance }),
});
