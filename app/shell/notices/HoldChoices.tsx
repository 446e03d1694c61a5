/*
 * Turns a choice of two times into a request to quiet the thread, and calls `onHeld` once that
 * succeeds. A failure's message takes the place of the question, while both keys stay for another
 * try.
 */
import { useState } from 'react';
import { sessionActions } from '~/core/sessions/actions';
import { nextSevenAm, oneHourFromNow } from '~/core/sessions/holds/snooze';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** Asks how long to hold a thread's replies. */
export function HoldChoices({ session, onHeld }: { session: string; onHeld: () => void }) {
  const t = useTranslate();
  // Empty means no failure: the question shows then, without the error class.
  const [failure, setFailure] = useState('');
  const quiet = async (until: number) => {
    const { ok, message } = await sessionActions.quiet(session, until);
    if (ok) onHeld();
    else setFailure(message);
  };
  return (
    <>
      <span className={failure ? 'error' : undefined}>{failure || t('notice.holdFor')}</span>
      <span className="notice-choices">
        <Key onClick={() => quiet(oneHourFromNow())}>{t('thread.quietHour')}</Key>
        <Key onClick={() => quiet(nextSevenAm(new Date()))}>{t('notice.holdMorning')}</Key>
      </span>
    </>
  );
}
