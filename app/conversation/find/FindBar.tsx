/*
 * Renders the find bar of a thread: the typed or dictated text is trimmed into a query, `useFind`
 * turns that into hits, and the keys or Enter step through them. Below the field stand the count
 * and earlier queries, which fill the field when picked. A query is remembered on closing, and
 * only if it had hits.
 */
import { ArrowDown, ArrowUp, History, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { ServerMessage } from '~/core/model/messageTypes';
import { addRecentFind, clearRecentFinds, readRecentFinds, readRecentSearches } from '~/core/search/recentSearches';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';
import { findMaxHits, type OnFindHit, suggestQueries, useFind } from './useFind';
import './find.css';

function countText(t: Translate, { result, failed, loading, index }: ReturnType<typeof useFind>): string {
  // The order matters: a failure hides everything else, and while a search is loading no count is
  // shown, whatever result is still held.
  if (failed) return t('thread.findFailed');
  if (loading) return '…';
  if (!result) return '';
  if (!result.hits.length) return t('thread.findNone');
  // `index` counts from zero, so the first of 12 hits reads as 1 of 12. When there are more hits
  // than were returned, the total is the limit with a plus sign.
  return t('thread.findCount', { at: index + 1, total: result.more ? `${findMaxHits}+` : result.hits.length });
}

interface FindBarProps {
  session: string;
  /** Returns the messages that are loaded. */
  loaded: () => ServerMessage[];
  /** Changes whenever the user asks for the bar, also while it is open. */
  asked: number;
  onGo: OnFindHit;
  onClose: () => void;
}

/** Finds words in the open thread and steps through the messages that have them. */
export function FindBar({ session, loaded, asked, onGo, onClose }: FindBarProps) {
  const t = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const [finds, setFinds] = useState(readRecentFinds);
  const [searches] = useState(readRecentSearches);
  const query = text.trim();
  const find = useFind(session, loaded, query, onGo);
  const hasHits = Boolean(find.result?.hits.length);
  // An empty field offers only the finds made here. Once something is typed, recent searches serve
  // as suggestions too, after the finds.
  const offered = query ? suggestQueries([...finds, ...searches], query) : finds;
  // biome-ignore lint/correctness/useExhaustiveDependencies: focuses again when `asked` changes
  useEffect(() => {
    // Selecting the old words lets the user type over them when the bar is asked for again while
    // open.
    field.current?.focus();
    field.current?.select();
  }, [asked]);

  const close = () => {
    // Storing here, not on each change, keeps half-typed words out of the recent finds, and the
    // check keeps out queries without hits.
    if (hasHits) addRecentFind(query);
    onClose();
  };
  // Going back runs the same `close` as the key does, so the query is remembered either way.
  useBackClose(true, close);
  const pick = (entry: string) => {
    setText(entry);
    field.current?.focus();
  };
  const forgetFinds = () => {
    clearRecentFinds();
    // The list on screen is a copy read when the bar was mounted, so clearing the storage alone
    // would leave it standing. The pressed key disappears along with the list, which is why the
    // focus moves to the field.
    setFinds([]);
    field.current?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // An Enter that confirms a candidate of an input method must not step to another hit.
    if (isTakenByInputMethod(event)) return;
    // The handler sits on the whole bar, so Enter on a focused button arrives here as well.
    // Without the check on the target, `preventDefault` would keep that button from being pressed.
    if (event.key === 'Enter' && event.target === field.current) {
      event.preventDefault();
      find.step(event.shiftKey ? -1 : 1);
    }
  };
  const named = (label: string) => ({ 'aria-label': label, title: label });

  return (
    <search className="thread-strip find-bar" data-testid="find-bar" onKeyDown={onKeyDown}>
      <div className="find-line">
        <div className="find-field">
          <input
            ref={field}
            type="search"
            value={text}
            placeholder={t('thread.findPlaceholder')}
            aria-label={t('thread.findPlaceholder')}
            enterKeyHint="search"
            autoCapitalize="off"
            autoComplete="off"
            autoCorrect="off"
            spellCheck={false}
            onChange={(event) => setText(event.target.value)}
          />
          <DictateButton prompt={t('thread.findPlaceholder')} onHeard={setText} />
        </div>
        <Key look="icon" disabled={!hasHits} onClick={() => find.step(-1)} {...named(t('thread.findPrev'))}>
          <ArrowUp size="1em" aria-hidden />
        </Key>
        <Key look="icon" disabled={!hasHits} onClick={() => find.step(1)} {...named(t('thread.findNext'))}>
          <ArrowDown size="1em" aria-hidden />
        </Key>
        <Key look="icon" onClick={close} {...named(t('thread.findClose'))}>
          <X size="1em" aria-hidden />
        </Key>
      </div>
      <div className="find-line">
        <span
          className={find.failed ? 'find-count failed' : 'find-count hint'}
          aria-live="polite"
          data-testid="find-count"
        >
          {countText(t, find)}
        </span>
        {find.failed && (
          <Key look="quiet" onClick={find.retry}>
            {t('common.retry')}
          </Key>
        )}
        {offered.length > 0 && (
          <fieldset className="pills find-recent" aria-label={t('search.recent')}>
            {offered.map((entry) => (
              <button key={entry} type="button" className="pill" onClick={() => pick(entry)}>
                <History size="1em" aria-hidden /> {entry}
              </button>
            ))}
            {!query && (
              <Key look="quiet" onClick={forgetFinds}>
                {t('search.clear')}
              </Key>
            )}
          </fieldset>
        )}
      </div>
    </search>
  );
}
