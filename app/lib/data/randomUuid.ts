/** A version 4 UUID. `crypto.randomUUID` is missing on pages that are served over plain HTTP. */
export function randomUuid(): string {
  const digits = crypto.getRandomValues(new Uint8Array(36));
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (kind, at: number) => {
    const digit = (digits[at] ?? 0) % 16;
    return (kind === 'x' ? digit : 8 + (digit % 4)).toString(16);
  });
}
