import type { Translate } from '~/i18n/runtime';
import type { ArrangedList, ListEntry } from '~/sessions/chats/arrangeList';
import { chatsShowLabels, chatsViewLabel } from '~/sessions/chats/chatsFilters';
import { joinSummary, listSummary } from '~/shell/ask/pageInView';
import type { ListView } from './listView';

/** A view in one line. */
const viewLabel = (view: ListView, t: Translate) =>
  view.mode === 'messages' ? t(chatsShowLabels[view.show]) : chatsViewLabel(view, t);

/** What the filter key says: the view with its network. */
export function filterKeyLabel(view: ListView, network: string | undefined, t: Translate): string {
  const tag = view.mode === 'messages' && view.tag && `#${view.tag}`;
  return t('threads.showLabel', { show: [viewLabel(view, t), network, tag].filter(Boolean).join(' · ') });
}

const namesInSummary = 6;

/** What a list shows, for an agent that the user asks about the page. */
export function listSummaryText(view: ListView, query: string, list: ArrangedList, entries: ListEntry[], t: Translate) {
  const names: string[] = [];
  for (const entry of entries) {
    if (names.length === namesInSummary) break;
    if (entry.kind !== 'row') continue;
    const { session, title } = entry.row;
    names.push(list.people.get(session)?.name || title);
  }
  const { count } = list.main;
  const more = count > names.length ? ` +${count - names.length}` : '';
  const rows = `${count}: ${listSummary(names, namesInSummary)}${more}`;
  return joinSummary(viewLabel(view, t), query.trim() && `“${query.trim()}”`, rows);
}
