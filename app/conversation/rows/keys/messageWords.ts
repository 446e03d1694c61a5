import type { ContentPart } from '~/conversation/kit/viewMessage';
import { plainText } from '~/conversation/text/markedText';
import { joinSharedFiles } from '~/core/thread/sharedFiles';

/** What quotes of a message show: its words or, without any, the files that it brings. */
export function messageSummary(content: ContentPart[]): string {
  const files = content.flatMap((part) => {
    if (part.type === 'data-files') return part.data.paths;
    return part.type === 'data-media' ? (part.data.name ?? []) : [];
  });
  return messageWords(content) || joinSharedFiles('', files);
}

/** A message's text parts as plain text. */
export const messageWords = (content: ContentPart[], between = '\n'): string =>
  plainText(content.flatMap((part) => (part.type === 'text' ? [part.text] : [])).join(between)).trim();
