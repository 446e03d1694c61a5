import { Search } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { useNavigationType, useSearchParams } from 'react-router';
import { firstHitRect, highlightTerms } from '~/conversation/find/highlightTerms';
import { useTranslate } from '~/i18n/runtime';
import { scrollMotion } from '~/lib/dom/layout';
import { searchWords } from '~/lib/text';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { closeTouchKeyboard } from '~/shell/gestures/searchKey';

/** The longest time that a timer takes. */
const alwaysMs = 2 ** 31 - 1;

/** Marks the words in the settings that a search has found, whose sections are long, and in those that load later. */
function useMarkedWords(place: RefObject<HTMLElement | null>, query: string): void {
  useEffect(() => {
    const page = place.current?.parentElement;
    const words = searchWords(query);
    if (!page || words.length === 0) return;
    let unmark = () => {};
    const mark = () => {
      unmark();
      unmark = highlightTerms(page, words, alwaysMs);
    };
    const content = new MutationObserver(mark);
    content.observe(page, { childList: true, subtree: true, characterData: true });
    mark();
    return () => {
      content.disconnect();
      unmark();
    };
  }, [place, query]);
}

/** The search box of the index. Its text lives in the address, as `q`. */
export function SettingsSearch({ query }: { query: string }) {
  const label = useTranslate()('settings.find');
  const [, setParams] = useSearchParams();
  const box = useRef<HTMLElement>(null);
  useMarkedWords(box, query);

  // The address lags behind the typing, so the box only takes its text from a navigation that it did not cause.
  const [typed, setTyped] = useState(query);
  const [seenQuery, setSeenQuery] = useState(query);
  const causedHere = useNavigationType() === 'REPLACE';
  if (query !== seenQuery) {
    setSeenQuery(query);
    if (!causedHere) setTyped(query);
  }

  const search = (q: string) => {
    setTyped(q);
    setParams(q ? { q } : {}, { replace: true, preventScrollReset: true });
  };

  const goToFirst = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== 'Enter' || isTakenByInputMethod(event)) return;
    // Before the page scrolls: closing it would end a smooth scroll.
    if (closeTouchKeyboard(event.currentTarget)) event.preventDefault();
    const hit = box.current?.parentElement && firstHitRect(box.current.parentElement, searchWords(typed));
    if (hit && hit.bottom > innerHeight) scrollBy({ top: hit.top - innerHeight / 3, behavior: scrollMotion() });
  };

  return (
    <search ref={box} className="settings-search">
      <Search aria-hidden />
      <input
        type="search"
        className="input"
        aria-label={label}
        placeholder={label}
        autoCapitalize="off"
        autoCorrect="off"
        enterKeyHint="search"
        value={typed}
        onChange={(event) => search(event.target.value)}
        onKeyDown={goToFirst}
      />
      <DictateButton prompt={label} onHeard={search} />
    </search>
  );
}
