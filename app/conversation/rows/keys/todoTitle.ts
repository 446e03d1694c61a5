import { clip } from '~/lib/text';

const maxLength = 100;

/** The first sentence of a reply, without the marks that it may begin with. */
export function todoTitle(text: string): string {
  const [line = ''] = text.replace(/^[\s#>*-]+/, '').split('\n');
  const sentence = /^.*?[.!?](?=\s|$)/.exec(line)?.[0] ?? line;
  return clip(sentence.trim(), maxLength).replace(/\s+…$/, '…');
}
