/*
 * Polls the server for the phone's silent mode and shows a bar while that mode holds replies back.
 * Poll answers and the answer to the key's request land in the same `status` state, which decides
 * both whether the bar renders and which label it has. So a press can make the bar go away without
 * waiting for the next poll.
 */
import { useState } from 'react';
import { fetchSilentMode, type SilentMode, speakAnyway } from '~/core/api/speech/speech';
import { usePageServer } from '~/core/net/pageServer';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { own } from '~/lib/data/records';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import './silentBar.css';

const pollMs = 20_000;

/**
 * A kind without an entry here gets the general label.
 */
const labels: Record<string, TextKey> = { dnd: 'composer.silent.labelDnd', vibrate: 'composer.silent.labelVibrate' };

const holdsReplies = ({ free, why, quiet_replies, speaking }: SilentMode) =>
  !free && why.includes('quiet') && quiet_replies && !speaking;

/** Says that replies are not read aloud because the phone is silent, and offers to read them anyway. */
export function SilentBar() {
  const t = useTranslate();
  const server = usePageServer();
  const [status, setStatus] = useState<SilentMode>();
  const action = useAction({ quiet: true });
  const read = async (signal: AbortSignal) => {
    // An aborted read must not overwrite the status. After a failure this runs without an answer,
    // which clears the status and hides the bar; the error is then thrown on to the poller.
    const show = (answer?: SilentMode) => signal.aborted || setStatus(answer);
    await fetchSilentMode({ signal, server }).then(show, (error) => {
      show();
      throw error;
    });
  };
  const { restart } = useVisiblePoller(read, () => pollMs);
  // The hooks stand above this return, so their order stays the same whether or not the bar shows.
  if (!status || !holdsReplies(status)) return null;

  const speak = () =>
    action.run('speak', async () => {
      restart();
      setStatus(await speakAnyway(server));
      restart();
    });
  return (
    <div className="hands-free-bar silent-bar" role="status" data-testid="silent-chip">
      <span aria-hidden="true">{status.quiet_kind === 'dnd' ? '⛔' : '🔕'}</span>
      {action.error ? (
        <ActionNote of={action} />
      ) : (
        <p>{t(own(labels, status.quiet_kind) ?? 'composer.silent.label')}</p>
      )}
      <Key
        look="quiet"
        data-testid="silent-speak"
        title={t('composer.silent.speakTitle')}
        waits={action.busy}
        onClick={speak}
      >
        {t('composer.silent.speak')}
      </Key>
    </div>
  );
}
