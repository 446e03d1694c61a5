/*
 * Shows the sign-in requests waiting on the servers one at a time and sends each answer to the
 * server that asked. A poller calls `read`, `parts` holds the result for each server, and
 * `pending` flattens those into one list. The banner leaves out requests whose key is in
 * `answeredSignins` and renders the first of the rest. An answer runs through `useAction`, which
 * supplies the busy and error state, and through `keepDuring`; once it succeeds, a timed outcome
 * is shown beside or after the request.
 */
import {
  answeredSignins,
  answerShellSignin,
  fetchShellSignins,
  type ShellSignin,
  signinKey,
} from '~/core/api/devices/shellSignins';
import { isOver } from '~/core/model/apiError';
import { listPairings, type ServerInUse, serversInUse, useCurrentServerBase } from '~/core/servers/pairings';
import { withoutSlash } from '~/core/servers/serverBase';
import { serverParts, toleratedFailures } from '~/core/sessions/reads/serverParts';
import { useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useTimedState } from '~/lib/clock';
import { failureMs } from '~/lib/dom/visibility';
import { derivedStore, useStore } from '~/lib/store';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { usePlaces } from '~/shell/ui/usePlaces';
import { NoticeFrame } from './NoticeFrame';
import './signins.css';

interface ListedSignin extends ShellSignin {
  /**
   * Kept with the request because two servers may give out the same id: the key needs it to tell
   * them apart, and the answer needs it to reach the right server.
   */
  base: string;
  /** The server's name where several are asked; empty otherwise. */
  server: string;
}

const keyOf = ({ base, id }: ListedSignin) => signinKey(base, id);

/** The servers on which this device may approve something, as far as it knows. */
function serversToAsk(): ServerInUse[] {
  // Only an explicit false rules a server out. With `enrol` undefined the server is still asked.
  const allowed = listPairings().filter(({ inUse, enrol }) => inUse && enrol !== false);
  // The comparison below is on exact strings, so a base that differs only by its slash would
  // otherwise drop its server.
  const bases = allowed.map(({ server }) => withoutSlash(server.base));
  return serversInUse().filter(({ base }) => bases.includes(base));
}

/**
 * Each part carries a server, its result and its count of failures. Above `toleratedFailures` the
 * requests of that server disappear from the list, yet its part still counts for `length`, so the
 * others keep showing their server's name.
 */
const { parts, read } = serverParts(fetchShellSignins, undefined, serversToAsk);

/** All pending sign-in requests. */
const pending = derivedStore([parts], (): ListedSignin[] =>
  parts
    .get()
    .flatMap(({ server: { base, name }, res = [], failures }, _, { length }) =>
      failures > toleratedFailures ? [] : res.map((signin) => ({ ...signin, base, server: length > 1 ? name : '' })),
    ),
);

const pollMs = 5_000;

interface SigninRequestProps {
  signin: ListedSignin;
  /** How many wait behind it. */
  more: number;
  /** Sends the answer, and keeps the request until its outcome could be read. */
  onAnswer: (send: () => Promise<unknown>) => Promise<unknown>;
  /**
   * Runs only after the server has accepted the answer; a failed one never gets here.
   */
  onAnswered: (approved: boolean) => void;
}

/** One request, with how many more there are. */
function SigninRequest({ signin, more, onAnswer, onAnswered }: SigninRequestProps) {
  const t = useTranslate();
  // `running` is the choice passed to `run`, so only the pressed key shows as working, while
  // `busy` goes to the pair.
  const { running, busy, error, run } = useAction();
  const { id, base, client, code, server } = signin;
  const answer = (choice: 'approve' | 'deny') =>
    run(choice, () =>
      onAnswer(async () => {
        // A refusal throws here and skips `onAnswered`, so the request stays with its error
        // message and can be answered again.
        await answerShellSignin(id, choice === 'approve', base);
        onAnswered(choice === 'approve');
      }),
    );
  return (
    <div className="signin-request" role="alert" data-signin={id}>
      <p>{t.rich('home.signinWho', { client: <strong>{client || t('home.signinSomeone')}</strong> })}</p>
      <p className="hint">
        {t('home.signinCodeLabel')} <code>{code}</code>
        {server && ` · ${server}`}
        {more > 0 && ` · +${more}`}
      </p>
      <GrantKeys
        of={keyOf(signin)}
        className="signin-keys"
        busy={busy}
        outcome={isOver(error) && <Outcome failed>{t('pairAsk.answered')}</Outcome>}
      >
        <BusyKey look="primary" busy={running === 'approve'} onClick={() => answer('approve')}>
          {t('home.signinApprove')}
        </BusyKey>
        <BusyKey busy={running === 'deny'} onClick={() => answer('deny')}>
          {t('home.signinDeny')}
        </BusyKey>
      </GrantKeys>
      {error && !isOver(error) && <p className="error">{error.message}</p>}
    </div>
  );
}

/** Lets the user approve an assistant that asks to use the shell of a server. Home lists these requests itself. */
export function ShellSigninBanner() {
  const t = useTranslate();
  const current = useCurrentServerBase();
  const listed = useStore(pending);
  const handled = useStore(answeredSignins);
  const [last, showLast] = useTimedState<{ signin: ListedSignin; approved: boolean }>(failureMs);
  useVisiblePoller(read, () => pollMs, true, [current]);
  const { shown, keepDuring } = usePlaces(listed, keyOf);
  // Keys join base and id, so answering request 1 of one server leaves request 1 of another in the
  // list.
  const [first, ...others] = shown.filter((signin) => !handled.includes(keyOf(signin)));
  // After the final answer there is no `first`, but `last` keeps the frame up until its time runs
  // out, so the outcome can be read.
  if (!first && !last) return null;

  return (
    <NoticeFrame shown edge="top" className="signin-place">
      <div className="signin-banner">
        {first && (
          <SigninRequest
            key={keyOf(first)}
            signin={first}
            more={others.length}
            onAnswer={(send) => keepDuring(first, send)}
            onAnswered={(approved) => showLast({ signin: first, approved })}
          />
        )}
        {last && (
          <Outcome key={keyOf(last.signin)}>
            <strong>{last.signin.client || t('home.signinSomeone')}</strong>
            {' · '}
            {t(last.approved ? 'home.signinApproved' : 'home.signinDenied')}
          </Outcome>
        )}
      </div>
    </NoticeFrame>
  );
}
