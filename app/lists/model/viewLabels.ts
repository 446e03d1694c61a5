import { projectLabel } from '~/core/sessions/projects';
import { pendingTitle } from '~/core/sessions/titles';
import type { TextKey, Translate } from '~/i18n/runtime';
import { chatsViewLabel } from '~/sessions/chats/chatsFilters';
import { chatsShowLabels } from '~/sessions/chats/chatsLabels';
import type { ChatsShow, filterStates, speechLevels } from '~/sessions/chats/chatsView';
import { joinSummary, listSummary } from '~/shell/ask/pageInView';
import type { ArrangedList } from './arrangeList';
import type { ListEntry } from './listEntries';
import type { ListView } from './listView';

/** The states as they are written inside a sentence. */
export const stateLabels: Record<(typeof filterStates)[number], TextKey> = {
  approval: 'threads.stateApproval',
  working: 'threads.stateWorking',
  waiting: 'threads.stateWaiting',
};

const speechLowerLabels: Record<(typeof speechLevels)[number], TextKey> = {
  interrupt: 'threads.speechLowerInterrupt',
  auto: 'threads.speechLowerAuto',
  pocket: 'threads.speechLowerPocket',
  normal: 'threads.speechLowerNormal',
  quiet: 'threads.speechLowerQuiet',
};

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
    names.push(list.people.get(session)?.name || (pendingTitle(session) ?? title));
  }
  const { count } = list.main;
  const more = count > names.length ? ` +${count - names.length}` : '';
  const rows = `${count}: ${listSummary(names, namesInSummary)}${more}`;
  return joinSummary(viewLabel(view, t), query.trim() && `“${query.trim()}”`, rows);
}

const emptyShows: Partial<Record<ChatsShow, TextKey>> = {
  quiet: 'threads.emptyQuiet',
  remind: 'threads.emptyRemind',
  issues: 'threads.emptyIssues',
  changes: 'threads.emptyChanges',
  viewed: 'threads.emptyViewed',
  drafts: 'threads.emptyDrafts',
  sent: 'threads.emptySent',
  waiting: 'threads.emptyAwaiting',
  queued: 'threads.emptyQueued',
};

const emptyThreadShows: Partial<Record<ChatsShow, TextKey>> = {
  ...emptyShows,
  live: 'threads.emptyLive',
  closed: 'threads.emptyClosed',
  archived: 'threads.emptyArchived',
};

/** Why a list has no rows. For threads it is the start of a sentence, which `threads.emptyLine` ends. */
export function emptyText({ mode, show, project, states, speech }: ListView, t: Translate): string {
  if (mode !== 'threads') {
    const own = emptyShows[show];
    return own ? `${t(own)}.` : t(mode === 'chats' ? 'chats.empty' : 'messages.empty');
  }
  const anyOf = (keys: TextKey[]) => keys.map((key) => t(key)).join(t('threads.or'));
  const parts = [
    t(emptyThreadShows[show] ?? 'threads.emptyNone'),
    project && t('threads.emptyInProject', { project: projectLabel(project, undefined, t) }),
    states.length > 0 && t('threads.emptyStates', { states: anyOf(states.map((state) => stateLabels[state])) }),
    speech.length > 0 && t('threads.emptySpeech', { levels: anyOf(speech.map((level) => speechLowerLabels[level])) }),
  ];
  return parts.filter(Boolean).join('');
}
