import type { ContentPart } from '~/conversation/kit/viewMessage';
import { plainText } from '~/conversation/text/markedText';

/** A message's text parts as plain text. */
export const messageWords = (content: ContentPart[], between = '\n'): string =>
  plainText(content.flatMap((part) => (part.type === 'text' ? [part.text] : [])).join(between)).trim();
