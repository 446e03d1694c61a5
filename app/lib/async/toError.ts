/** Whatever was thrown, as an `Error`. An error is passed through, so its class and fields can still be checked. */
export const toError = (thrown: unknown): Error => (thrown instanceof Error ? thrown : new Error(String(thrown)));
