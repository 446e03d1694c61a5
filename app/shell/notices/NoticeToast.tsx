/*
 * Shows one notice as a toast with two faces, chosen by `held`: its text with keys to hear or hold
 * it, or the question how long to hold it. The Hold key calls `holdNotice`, and the toast turns to
 * the question once the notice comes back with `held` set. Opening the thread, swiping and a
 * successful hold all end in the same `dismiss`. The phone buzzes from an effect, guarded by a
 * number that all toasts share.
 */
import { Pause, Play } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { useNavigate } from 'react-router';
import { buzz } from '~/core/native/haptics';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverTime } from '~/core/net/routing/serverClock';
import { sessionActions } from '~/core/sessions/changes/actions';
import { nextSevenAm, oneHourFromNow } from '~/core/sessions/holds/snooze';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { dismissNotice, holdNotice, type Notice } from '~/core/sessions/seen/noticeList';
import { holdStartTime } from '~/core/sessions/threadOrder';
import { speechState } from '~/core/speech/speechState';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { Key } from '~/shell/ui/Key';
import { noticeLabel, noticeTitle } from './noticeLabel';
import { StackToast } from './StackToast';
import { hearNow } from './steerSpeech';

interface HoldChoicesProps {
  notice: Notice;
  title: string;
  onHeld: () => void;
}

/** Asks how long to hold a thread's replies. A thread that a reminder has brought back comes again then. */
function HoldChoices({ notice: { session, kind }, title, onHeld }: HoldChoicesProps) {
  const t = useTranslate();
  const { error, run } = useAction();
  const question = t('notice.holdFor');
  // Failures come back as a result with `ok` false. Throwing turns them into the `error` of
  // `useAction`, which replaces the question, and skips `onHeld`, so the notice stays for another
  // try.
  const hold = async (until: number) => {
    // Undefined for a thread that isn't known here. A reminder is then sent without a hold start.
    const row = knownSession(session);
    const { ok, message } = await (kind === 'back'
      ? sessionActions.remind(session, until, row && holdStartTime(row))
      : sessionActions.quiet(session, until));
    if (!ok) throw new Error(message);
    onHeld();
  };
  // The keys reckon `until` from `serverTime(session)` at the moment of the press, not when the
  // choices were drawn.
  const holdUntil = (until: number) => run('hold', () => hold(until), dotted(title, question));
  return (
    <>
      <span className={error && 'error'}>{error?.message ?? question}</span>
      <span className="notice-choices">
        <Key onClick={() => holdUntil(oneHourFromNow(serverTime(session)))}>{t('thread.quietHour')}</Key>
        <Key onClick={() => holdUntil(nextSevenAm(new Date(serverTime(session))))}>{t('notice.holdMorning')}</Key>
      </span>
    </>
  );
}

/** Whether a thread's reply is the next one to be read, as soon as the present one ends. */
const useIsNext = (session: string) =>
  useStore(speechState, ({ now }) => now?.live === true && now.queued[0]?.session === session);

/** The newest notice for which the phone has buzzed. One that is drawn anew on another page stays silent. */
let lastBuzzed = 0;

/** One notice: a tap opens its thread, a swipe dismisses it, and it can be postponed. */
export function NoticeToast({ notice, more }: { notice: Notice; more?: ReactNode }) {
  const { id, session, kind, urgent, held } = notice;
  const t = useTranslate();
  const navigate = useNavigate();
  const { title } = useChanged({ session, title: noticeTitle(notice) });
  // Read for notices of any kind, as a hook can't be called conditionally, but used for waiting
  // ones alone.
  const isNext = useIsNext(session);
  const dismiss = () => dismissNotice(id);

  useEffect(() => {
    // Relies on ids that grow with each notice. Once 7 has been handled, a toast for 5 that comes
    // out of the folded part of the stack stays silent, as does 7 when it mounts again.
    if (id <= lastBuzzed) return;
    // Set before the kind is looked at, so a notice that doesn't buzz, such as a release note,
    // also moves the mark on.
    lastBuzzed = id;
    // Urgency comes first: an urgent new reply buzzes as `ask`, not as `reply`.
    if (urgent || kind === 'waiting') buzz('ask');
    else if (kind === 'new' || kind === 'person') buzz('reply');
  }, [id, kind, urgent]);

  const open = () => {
    // Opening counts as dealing with the notice, so it is gone before the thread shows. The title
    // goes along in the router state.
    dismiss();
    void navigate(threadPath(session), { state: { title } });
  };

  // While the question shows, `notice-hold` takes the place of `urgent`, even for an urgent
  // notice. The swipe and the `more` key work on both faces.
  return (
    <StackToast className={held ? 'notice-hold' : urgent ? 'urgent' : undefined} onDismiss={dismiss} more={more}>
      {held ? (
        <HoldChoices notice={notice} title={title} onHeld={dismiss} />
      ) : (
        <>
          <button type="button" className="notice-open" onClick={open}>
            <span className="notice-kind">{noticeLabel(t, notice)}</span> · {title}
          </button>
          {kind === 'waiting' && isNext && (
            <Key
              look="icon"
              aria-label={t('notice.hearNow')}
              title={t('notice.hearNowTitle')}
              onClick={() => hearNow(session, title)}
            >
              <Play size="1em" aria-hidden />
            </Key>
          )}
          {kind !== 'news' && (
            <Key look="icon" aria-label={t('notice.hold')} title={t('notice.hold')} onClick={() => holdNotice(id)}>
              <Pause size="1em" aria-hidden />
            </Key>
          )}
        </>
      )}
    </StackToast>
  );
}
