/*
 * Shows a strip in a room while an agent answers there, with a key that ends it. What it displays
 * comes from the page's delegation state, which it also clears once the server has agreed.
 */
import { Link } from 'react-router';
import { useThreadPage } from '~/conversation/context/pageContext';
import { endDelegate } from '~/core/api/conversations/groups';
import { errorText } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { threadPath } from '~/core/net/links/threadLinks';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import './rooms.css';

/** Says which agent answers in a room, and lets the user take the chat back. */
export function DelegateStrip() {
  const t = useTranslate();
  const { session, row, sealed, delegation, showNote } = useThreadPage();
  const offered = useFeature('room_delegate');
  const { active, why } = delegation;
  const action = useAction();
  // Must come after the hooks above, since React needs them to run in the same order on every
  // render.
  if (!active || !offered || sealed || !isRoom(row)) return null;
  // The agent's id stands in when the name is empty.
  const name = active.name || active.agent;
  const mode = t(active.mode === 'send' ? 'thread.delegate.sends' : 'thread.delegate.drafts');

  // A refusal is turned into a failed note here, so the action itself does not fail and only its
  // busy state is used. As the second argument of then, that handler sees only a rejection of
  // endDelegate, not an error thrown by the success handler.
  const takeBack = () =>
    action.run('take-back', () =>
      endDelegate(session).then(
        () => {
          // Done only after the server agreed; after a refusal the strip stays and the user can
          // try again.
          delegation.set(null);
          showNote({ text: t('thread.delegate.takenBack') });
        },
        (error) => showNote({ text: t('thread.delegate.takeBackFailed', { why: errorText(error) }), failed: true }),
      ),
    );
  return (
    <div className="thread-strip delegate-strip" role="status" data-testid="delegate-strip">
      <span>
        {t('thread.delegate.strip', { name, mode })}
        {why && <small data-testid="delegate-why">{t('thread.delegate.asDraft', { why })}</small>}
        {active.session && (
          <Link className="link" to={threadPath(active.session)} data-testid="delegate-open">
            {t('thread.delegate.open', { name })}
          </Link>
        )}
      </span>
      <Key data-testid="delegate-take-back" busy={action.busy} onClick={takeBack}>
        {t('thread.delegate.takeBack')}
      </Key>
    </div>
  );
}
