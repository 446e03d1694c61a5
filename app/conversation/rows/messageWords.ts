import type { ContentPart } from '~/conversation/kit/viewMessage';

/** The written words of a message. */
export const messageWords = (content: ContentPart[], between = '\n'): string =>
  content
    .flatMap((part) => (part.type === 'text' ? [part.text] : []))
    .join(between)
    .trim();
