/*
 * Lists the threads that hold a server's run slots and, below them, those paused to make room,
 * each as a link followed by a reason. It draws from the report it is given and fetches nothing.
 */
import { Link } from 'react-router';
import type { SlotsReport } from '~/core/api/conversations/conversations';
import { threadPath } from '~/core/links/threadPath';
import { useTranslate } from '~/i18n/runtime';
import { bumpedText, bumpedTitle, holderText } from './slotTexts';
import './slots.css';

function ThreadLink({ session, title }: { session: string; title?: string }) {
  const t = useTranslate();
  // The title travels along as router state only if there is one; a thread without a title, or
  // with an empty one, gets a general text and no state.
  return (
    <Link to={threadPath(session)} state={title ? { title } : undefined}>
      {title || t('thread.slots.untitled')}
    </Link>
  );
}

/** Who holds a server's run slots, and who was paused for them. The thread `here` is not listed as paused. */
export function SlotHolders({ slots, here }: { slots: SlotsReport; here?: string }) {
  const t = useTranslate();
  const heading = t('thread.slots.heading', { live: slots.live, max: slots.max });
  // Without `here` nothing is dropped, since no session equals undefined. If `here` is the only
  // paused thread, the list is empty and its heading goes too.
  const paused = slots.bumped.filter(({ session }) => session !== here);
  return (
    <section className="slot-holders" aria-label={heading} data-testid="slot-holders">
      <p>{heading}</p>
      <ul>
        {slots.holders.map((holder) => (
          <li key={holder.session} data-testid="slot-holder" data-reason={holder.reason}>
            <ThreadLink session={holder.session} title={holder.title} /> — {holderText(t, holder)}
          </li>
        ))}
      </ul>
      {paused.length > 0 && (
        <>
          <p>{t('threads.slotsPaused')}</p>
          <ul>
            {paused.map((entry) => (
              <li key={entry.session} data-testid="slot-bumped">
                <ThreadLink session={entry.session} title={entry.title || bumpedTitle(slots, entry.session)} /> —{' '}
                {bumpedText(t, entry)}
              </li>
            ))}
          </ul>
        </>
      )}
    </section>
  );
}
