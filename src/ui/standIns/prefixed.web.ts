/** Replaces React Native Web's vendor prefixes (`metro.config.js`). Only these two are still needed. */
export default ({ userSelect, appearance, ...style }: Record<string, unknown>) => ({
  ...style,
  ...(userSelect !== undefined && { WebkitUserSelect: userSelect, userSelect }),
  ...(appearance !== undefined && { WebkitAppearance: appearance, appearance }),
});
