/** Runs of white space become one blank, the ends are trimmed. */
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The text, or its first characters and "…" when it is longer than the limit. */
export const clip = (text: string, limit: number) => (text.length > limit ? `${text.slice(0, limit - 1)}…` : text);
