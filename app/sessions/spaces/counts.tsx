/*
 * Renders the small numbers beside a space: its conversations by state, and its waiting mail. Each
 * number carries its translated meaning as title and accessible name, since the bare figure does
 * not say what it counts.
 */
import { type TextKey, useTranslate } from '~/i18n/runtime';
import type { SpaceTally } from './spaces';
import './spaces.css';

/**
 * The order here is the order on screen. Each name is both the key in the tally and the end of the
 * CSS class.
 */
const countTexts: [name: keyof SpaceTally, text: TextKey][] = [
  ['approval', 'chats.countApproval'],
  ['working', 'chats.countWorking'],
  ['waiting', 'chats.countWaiting'],
  ['unread', 'chats.countUnread'],
  ['total', 'chats.spaceTotal'],
];

/** How many conversations a space has, and what they are doing. */
export function SpaceCounts({ tally }: { tally: SpaceTally }) {
  const t = useTranslate();
  return (
    <span className="space-counts">
      {countTexts.map(([name, text]) => {
        const n = tally[name];
        // States at zero are left out, but the total shows even as 0.
        if (!n && name !== 'total') return null;
        const label = t(text, { n });
        return (
          <span key={name} className={`sc sc-${name}`} role="img" title={label} aria-label={label}>
            {n}
          </span>
        );
      })}
    </span>
  );
}

/** How much mail waits for the agents of a project. */
export function MailCount({ n }: { n: number }) {
  const label = useTranslate()('home.mailWaiting', { count: n });
  return (
    <span className="mail-count" role="img" title={label} aria-label={label}>
      {`✉ ${n}`}
    </span>
  );
}
