import { ApiError } from '../errors';

const WINDOW_MS = 5 * 60_000;

/** Counts attempts by name and refuses more than the limit within five minutes. */
export class AttemptLimiter {
  private readonly times = new Map<string, number[]>();

  constructor(private readonly limit: number) {}

  private recent(name: string) {
    const recent = (this.times.get(name) ?? []).filter((time) => Date.now() - time < WINDOW_MS);
    if (recent.length) this.times.set(name, recent);
    else this.times.delete(name);
    return recent;
  }

  check(name: string) {
    if (this.recent(name).length >= this.limit) {
      throw new ApiError(429, {
        code: 'over_request_rate_limit',
        message: 'Too many attempts. Try again in a few minutes.',
      });
    }
  }

  count(name: string) {
    if (this.times.size > 10_000) this.times.clear();
    this.times.set(name, [...this.recent(name), Date.now()]);
  }

  forget(name: string) {
    this.times.delete(name);
  }
}
