import type { SharedItem } from '~/core/native/files/shareIn';
import { translate } from '~/i18n/runtime';

function quoted({ text, from, link }: SharedItem): string {
  const source = [from && translate('share.quoteFrom', { from }), link].filter(Boolean).join(' ');
  const lines = text.trim().split(/\r?\n/);
  return [...lines.map((line) => `> ${line}`), source].filter(Boolean).join('\n');
}

/**
 * The words that a shared item adds to a draft. A subject, such as a page's title, comes before the text. Alone with files
 * it only names them.
 */
export function sharedWords(item: SharedItem): string {
  const text = item.text.trim();
  if (item.quote && text) return quoted(item);
  if (!text && item.files.length) return '';
  const subject = item.subject.trim();
  return [text.includes(subject) ? '' : subject, text].filter(Boolean).join('\n');
}

/** Several shared items as one. */
export const mergeShares = (items: SharedItem[]): SharedItem => ({
  text: items.map(sharedWords).filter(Boolean).join('\n\n'),
  subject: '',
  quote: false,
  from: '',
  link: '',
  files: items.flatMap(({ files }) => files),
  failed: items.reduce((sum, { failed }) => sum + failed, 0),
});
