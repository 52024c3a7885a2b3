/** Runs the operation with the last arguments after a pause without calls. */
export function debounce<A extends unknown[]>(operation: (...args: A) => unknown, waitMs = 400) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (...args: A) => {
    clearTimeout(timer);
    timer = setTimeout(() => operation(...args), waitMs);
  };
}
