/** An answer that is no success. */
export class Refusal {
  constructor(
    readonly status: number,
    readonly error: string,
    readonly more: Record<string, unknown> = {},
  ) {}
}
