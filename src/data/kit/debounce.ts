/** Runs the operation with the arguments of the last call, once no other call came for a while. */
export function debounce<A extends unknown[]>(operation: (...args: A) => unknown, waitMs = 400) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (...args: A) => {
    clearTimeout(timer);
    timer = setTimeout(() => operation(...args), waitMs);
  };
}
