/** Alternates between both lists, starting with the first. Appends the rest of the longer one. */
export function interleave<T>(first: readonly T[], second: readonly T[]): T[] {
  const rest = [...second];
  return [...first.flatMap((item) => [item, ...rest.splice(0, 1)]), ...rest];
}
