import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Key } from '~/shell/ui/Key';
import { fetchLatestText, isCutShort, longerText, useFullText } from './latestText';

/** A row's latest message: a few lines, and all of it on request. */
export function LatestMessage({ session, recap }: { session: string; recap: string }) {
  const t = useTranslate();
  const box = useRef<HTMLParagraphElement>(null);
  const askedFor = useRef('');
  const [more, setMore] = useState(false);
  const [overflows, setOverflows] = useState(false);
  const full = useFullText(session, recap);
  const text = longerText(recap, full);
  const hasUnfetchedRest = isCutShort(recap) && full === undefined;

  useLayoutEffect(() => {
    if (text && !more && box.current) setOverflows(box.current.scrollHeight - box.current.clientHeight > 1);
  }, [text, more]);

  function toggle() {
    setMore(!more);
    if (more || !hasUnfetchedRest || askedFor.current === recap) return;
    askedFor.current = recap;
    void fetchLatestText(session, recap);
  }

  function toggleByKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    toggle();
  }

  const expandable = more || overflows || hasUnfetchedRest;
  const asButton = { role: 'button', tabIndex: 0, 'aria-expanded': more, onClick: toggle, onKeyDown: toggleByKey };
  return (
    <div className="row-latest">
      <p ref={box} className={classNames('row-latest-text', more && 'whole')} {...(expandable && asButton)}>
        {text}
      </p>
      {expandable && (
        <Key look="link" onClick={toggle}>
          {t(more ? 'threads.showLess' : 'threads.showMore')}
        </Key>
      )}
    </div>
  );
}
