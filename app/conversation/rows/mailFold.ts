/** A mail that was carried into a thread: who wrote it, and its first words. */
export interface MailFold {
  from: string;
  gist: string;
}

const header = /^\[From ([^\]\r\n]{1,60})\]\s*/;

export function readMailFold(text: string): MailFold | undefined {
  const found = header.exec(text);
  if (!found) return undefined;
  const [gist = ''] = text.slice(found[0].length).split('\n');
  return { from: (found[1] ?? '').trim(), gist: gist.trim() };
}
