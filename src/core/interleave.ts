/** Alternates between both lists, beginning with the first; the rest of the longer one follows. */
export function interleave<T>(first: readonly T[], second: readonly T[]): T[] {
  const rest = [...second];
  return [...first.flatMap((item) => [item, ...rest.splice(0, 1)]), ...rest];
}
