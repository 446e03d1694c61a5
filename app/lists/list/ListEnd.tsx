/*
 * Decides what stands at the foot of a list from whether a row is shown, whether there are search
 * words, and what was left out. It claims that there is nothing only when no more rows can be
 * expected; otherwise LeftOutNote alone speaks. The keys write to the settings of the mode or call
 * reload, and keep no state here. Each way out is offered once, either in the sentence or in the
 * note, which is why several conditions below mirror each other.
 */
import { projectLabel } from '~/core/sessions/projects';
import { formatSentence } from '~/i18n/formatSentence';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { type ListView, listSettings } from '~/lists/model/listView';
import { showAllAccounts } from '~/sessions/chats/accounts';
import { stateLabels } from '~/sessions/chats/chatsFilters';
import type { ChatsShow, speechLevels } from '~/sessions/chats/chatsView';
import { LeftOutNote } from '~/sessions/chats/LeftOutNote';
import { type LeftOut, leavesOut, mayHaveMore, withoutFilters } from '~/sessions/chats/leftOut';
import { Key } from '~/shell/ui/Key';
import type { ListData } from './useListData';

/**
 * Used inside the sentence that emptyText builds, where several levels are joined by the word for
 * "or".
 */
const speechLowerLabels: Record<(typeof speechLevels)[number], TextKey> = {
  interrupt: 'threads.speechLowerInterrupt',
  auto: 'threads.speechLowerAuto',
  pocket: 'threads.speechLowerPocket',
  normal: 'threads.speechLowerNormal',
  quiet: 'threads.speechLowerQuiet',
};

/**
 * A show listed here has its own text in each mode; one that is absent gets the general text.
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
 * The spread keeps the shared texts the same for threads, so a change above counts in both tables.
 */
const emptyThreadShows: Partial<Record<ChatsShow, TextKey>> = {
  ...emptyShows,
  live: 'threads.emptyLive',
  closed: 'threads.emptyClosed',
  archived: 'threads.emptyArchived',
};

/** Why a list has no rows. For threads it is the start of a sentence, which `threads.emptyLine` ends. */
function emptyText({ mode, show, project, states, speech }: ListView, t: Translate): string {
  if (mode !== 'threads') {
    const own = emptyShows[show];
    // The label is only the start of a sentence, so it is made a whole one here. The general texts
    // are used as they stand.
    return own ? formatSentence(t(own)) : t(mode === 'chats' ? 'chats.empty' : 'messages.empty');
  }
  const anyOf = (keys: TextKey[]) => keys.map((key) => t(key)).join(t('threads.or'));
  // Unset filters give null, false or the like and are filtered out, so a view with no project,
  // states or speech yields the opening alone.
  const parts = [
    t(emptyThreadShows[show] ?? 'threads.emptyNone'),
    project && t('threads.emptyInProject', { project: projectLabel(project, undefined, t) }),
    states.length > 0 && t('threads.emptyStates', { states: anyOf(states.map((state) => stateLabels[state])) }),
    speech.length > 0 && t('threads.emptySpeech', { levels: anyOf(speech.map((level) => speechLowerLabels[level])) }),
  ];
  return parts.filter(Boolean).join('');
}

interface ListEndProps {
  data: ListData;
  /** The words in the list's search box. */
  query: string;
  /**
   * Counts and servers behind the rows that are not shown; both the sentence and the note are
   * chosen by it.
   */
  leftOut: LeftOut;
  /** No row is shown. */
  empty: boolean;
}

/** Below the rows of a search, or in place of rows: why there are none, what was left out, and the keys that bring it. */
export function ListEnd({ data: { view, allRows, error, reload }, query, leftOut, empty }: ListEndProps) {
  const t = useTranslate();
  const { mode } = view;
  const { change, query: words } = listSettings[mode];
  const q = query.trim();
  // With five rows and no words there is nothing to say. With five rows, words and something left
  // out, the note stands below them. With no rows it always goes on.
  if (!empty && (!q || !leavesOut(leftOut))) return null;

  function dropFilters() {
    // The words stay, so the hits that the filters hid come into view. The choice of accounts is
    // reset by a call of its own, which is made for the lists other than threads.
    change(withoutFilters(view));
    if (mode !== 'threads') showAllAccounts();
  }
  function showAll() {
    dropFilters();
    words.set('');
  }
  function readOlder() {
    // After a failed read the key also serves as a retry.
    change({ older: true });
    if (error) reload();
  }
  // Hits that the filters hide have a key of their own, which keeps the words.
  const showsAll = q ? !leftOut.hidden : leftOut.hidden > 0;
  // With words, three hidden hits leave this link out, and none hidden brings it. Without words it
  // is the reverse: three hidden rows bring it, and with none there is nothing for it to show.
  const link = showsAll && (
    <Key look="link" onClick={showAll}>
      {t(mode === 'threads' ? 'threads.showAllButton' : 'messages.showEverything')}
    </Key>
  );
  function why() {
    // Tested first: if the list had no rows to begin with, neither the words nor the filters are
    // to blame.
    if (!allRows.length) return t(mode === 'messages' ? 'thread.noMessages' : 'people.noConversations');
    if (q) return t('search.nothingFound', { q });
    return mode === 'threads'
      ? t.rich('threads.emptyLine', { text: emptyText(view, t), showAll: link })
      : emptyText(view, t);
  }
  // While a server may still have more, saying that nothing exists could be untrue, so the
  // sentence waits.
  const isNothing = empty && !mayHaveMore(leftOut.servers, allRows.length === 0);
  // For threads without words the link is already inside the sentence, so it is not added after
  // it. In the note, hidden is then passed as 0, because the link offers the same rows.
  return (
    <div className={empty ? 'list-empty' : 'list-empty below'} role="status">
      {isNothing && (
        <p>
          {why()} {(q || mode !== 'threads') && link}
        </p>
      )}
      <LeftOutNote
        hidden={isNothing && !q ? 0 : leftOut.hidden}
        older={leftOut.older}
        servers={leftOut.servers}
        query={query}
        onShowAll={dropFilters}
        onOlder={readOlder}
        onRetry={reload}
      />
    </div>
  );
}
