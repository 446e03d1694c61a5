import { collapseSpaces } from '~/lib/text';

const keptMs = 60_000;

const markedAt = new Map<string, number>();

/** Marks a text as checked or tidied already, so that sending it does not offer to tidy it again. */
export function rememberVetted(text: string, now = Date.now()): void {
  const key = collapseSpaces(text);
  if (!key) return;
  for (const [old, at] of markedAt) if (now - at > keptMs) markedAt.delete(old);
  markedAt.set(key, now);
}

/** Whether a text was marked within the last minute. Uses the mark up. */
export function takeVetted(text: string, now = Date.now()): boolean {
  const key = collapseSpaces(text);
  const at = markedAt.get(key);
  markedAt.delete(key);
  return at !== undefined && now - at <= keptMs;
}
