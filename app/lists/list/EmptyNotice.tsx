/*
 * Stands where the rows would be and puts the reason into words: the search words if there are
 * any, else the filters in force. Its link clears the words and resets the filters of the current
 * mode through listSettings, so the caller passes no handlers. The text for threads is built from
 * clauses and completed by a translated sentence that holds the link, while the other modes use a
 * whole sentence with the link after it.
 */
import { projectLabel } from '~/core/sessions/projects';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { type ListMode, type ListView, listSettings } from '~/lists/model/listView';
import { defaultThreadFilter } from '~/lists/model/threadFilter';
import { stateLabels } from '~/sessions/chats/chatsFilters';
import { type ChatsShow, defaultChatsView, type speechLevels } from '~/sessions/chats/chatsView';
import { Key } from '~/shell/ui/Key';

/**
 * The Record type demands an entry for each speech level, so a new level does not compile until it
 * has a text.
 */
const speechLowerLabels: Record<(typeof speechLevels)[number], TextKey> = {
  interrupt: 'threads.speechLowerInterrupt',
  auto: 'threads.speechLowerAuto',
  pocket: 'threads.speechLowerPocket',
  normal: 'threads.speechLowerNormal',
  quiet: 'threads.speechLowerQuiet',
};

/**
 * Partial on purpose: a show without an entry falls back to a general text in emptyText.
 */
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

/**
 * Shows that have words of their own in the thread list only. With 'closed' in the chats,
 * emptyText gives the general text of that mode.
 */
const emptyThreadShows: Partial<Record<ChatsShow, TextKey>> = {
  ...emptyShows,
  live: 'threads.emptyLive',
  closed: 'threads.emptyClosed',
  archived: 'threads.emptyArchived',
};

/** Why a list has no rows. For threads it is the start of a sentence, which `threads.emptyLine` ends. */
function emptyText({ mode, show, project, states, speech }: ListView, t: Translate): string {
  // The texts of emptyShows have no full stop, since threads add clauses to them; here it is
  // added. So 'drafts' gives that text and a full stop, while 'live' gives chats.empty or
  // messages.empty as it is.
  if (mode !== 'threads') {
    const own = emptyShows[show];
    return own ? `${t(own)}.` : t(mode === 'chats' ? 'chats.empty' : 'messages.empty');
  }
  const anyOf = (keys: TextKey[]) => keys.map((key) => t(key)).join(t('threads.or'));
  // A filter that is not set leaves a falsy part, which is dropped below. Two states and no
  // project or speech give two parts: the opening and the states, joined by the word for "or".
  // Nothing is put between parts, so the translations must bring their own spaces.
  const parts = [
    t(emptyThreadShows[show] ?? 'threads.emptyNone'),
    project && t('threads.emptyInProject', { project: projectLabel(project, undefined, t) }),
    states.length > 0 && t('threads.emptyStates', { states: anyOf(states.map((state) => stateLabels[state])) }),
    speech.length > 0 && t('threads.emptySpeech', { levels: anyOf(speech.map((level) => speechLowerLabels[level])) }),
  ];
  return parts.filter(Boolean).join('');
}

/**
 * What the link hands to change for each mode. For messages these are just the three fields named
 * here.
 */
const everything: Record<ListMode, Partial<ListView>> = {
  threads: defaultThreadFilter,
  chats: defaultChatsView,
  messages: { show: 'all', net: null, tag: null },
};

interface EmptyNoticeProps {
  view: ListView;
  /** The words in the list's search box. */
  query: string;
}

/** Says that the words or the filters leave no row, and offers to drop them. */
export function EmptyNotice({ view, query }: EmptyNoticeProps) {
  const t = useTranslate();
  const { mode } = view;
  const { change, fields, query: words } = listSettings[mode];
  // Words of spaces only count as no words, so the filters are then given as the reason.
  const q = query.trim();
  const text = q ? t('search.nothingFound', { q }) : emptyText(view, t);
  function showEverything() {
    words.set('');
    change(everything[mode]);
  }
  const link = (
    <Key look="link" onClick={showEverything}>
      {t(mode === 'threads' ? 'threads.showAllButton' : 'messages.showEverything')}
    </Key>
  );
  // Only the thread sentence without words has a place for the link inside it. The second
  // paragraph needs three things: search words, a mode whose settings have the field 'older', and
  // a view that does not include older threads yet.
  return (
    <div className="list-empty" role="status">
      <p>
        {mode === 'threads' && !q ? (
          t.rich('threads.emptyLine', { text, showAll: link })
        ) : (
          <>
            {text} {link}
          </>
        )}
      </p>
      {q && 'older' in fields && !view.older && (
        <p>
          {t('threads.onlyRecentSearched')}{' '}
          <Key look="link" onClick={() => change({ older: true })}>
            {t('threads.searchOlder')}
          </Key>
        </p>
      )}
    </div>
  );
}
