/** Ends a call with a message for the user; whatever the call wrote is taken back. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly more: { code?: string; isDel?: number } = {},
  ) {
    super(message);
  }
}
