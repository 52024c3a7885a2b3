/** An answer in the hosted platform's form: the app's retry tiers read status, code and message. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly body: {
      code?: string;
      message: string;
      details?: string | object[] | null;
      hint?: string | null;
      [more: string]: unknown;
    },
  ) {
    super(body.message);
  }
}
