/*
 * Shows a request for a server's shell and sends the user's approval or refusal. A press starts
 * `action.run`, which gives the parent, through `onAnswer`, the function that does the sending, so
 * the parent can hold on to the card meanwhile. Once the server has taken the answer, `given`
 * records it and `GrantKeys` receives the matching outcome. If the request turns out to be over,
 * that is told as the outcome instead of as an ordinary error.
 */
import { useState } from 'react';
import { answerShellSignin } from '~/core/api/devices/shellSignins';
import { isOver } from '~/core/model/apiError';
import type { ShellSigninRequest } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { entryKey, useServerOf } from '~/lists/home/dashboardRules';
import { ServerChip } from '~/lists/home/rows/rowParts';
import { BusyKey } from '~/shell/ui/BusyKey';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { GrantKeys } from '~/shell/ui/GrantKeys';

/**
 * `Answer` is derived from these keys, so a new choice can't be added without its outcome text.
 */
const outcomes = { approve: 'home.signinApproved', deny: 'home.signinDenied' } as const;
type Answer = keyof typeof outcomes;

interface SignInCardProps {
  request: ShellSigninRequest;
  /** Sends the answer, and keeps the card until its outcome could be read. */
  onAnswer: (send: () => Promise<unknown>) => Promise<unknown>;
}

/** An assistant that asks to use a server's shell, with the code to compare before approving. */
export function SignInCard({ request, onAnswer }: SignInCardProps) {
  const t = useTranslate();
  const action = useAction();
  const serverOf = useServerOf();
  const [given, setGiven] = useState<Answer>();
  const { id, client, host, code, server } = request;
  // An empty client name also falls back to the general word, because of `||`.
  const who = client || t('home.signinSomeone');

  // The choice doubles as the name of the run, so only the pressed key shows as busy.
  const answer = (choice: Answer) =>
    action.run(
      choice,
      () =>
        onAnswer(async () => {
          // The request goes to the server that the entry came from. If it fails, the next line is
          // skipped, and no outcome claims that the answer was given.
          await answerShellSignin(id, choice === 'approve', serverOf(request));
          setGiven(choice);
        }),
      t('home.signinWho', { client: who }),
    );
  // Either false or the element itself, so it also serves below as the flag that holds back
  // `ActionNote`; the same failure would otherwise be told twice.
  const wasAnswered = isOver(action.error) && <Outcome failed>{t('pairAsk.answered')}</Outcome>;
  return (
    <article className="dash-card signin-card" data-signin={id}>
      <div>
        <p>
          {t.rich('home.signinWho', { client: <strong>{who}</strong> })} <ServerChip server={server} />
        </p>
        <p className="hint">{t('home.signinHost', { host: host || '?' })}</p>
      </div>
      <p className="signin-code">
        <span className="hint">{t('home.signinCodeLabel')}</span> <code>{code}</code>
      </p>
      <p className="hint">{t('home.signinHint')}</p>
      <GrantKeys
        of={entryKey(request)}
        className="dash-keys"
        busy={action.busy}
        outcome={given ? <Outcome>{t(outcomes[given])}</Outcome> : wasAnswered}
      >
        <BusyKey look="primary" busy={action.running === 'approve'} onClick={() => answer('approve')}>
          {t('home.signinApprove')}
        </BusyKey>
        <BusyKey busy={action.running === 'deny'} onClick={() => answer('deny')}>
          {t('home.signinDeny')}
        </BusyKey>
      </GrantKeys>
      {!wasAnswered && <ActionNote of={action} />}
    </article>
  );
}
