import { useState } from 'react';
import { approvePairRequest, denyPairRequest, type PairRequest } from '~/core/api/devices/pairRequests';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { kindLabel } from '~/devices/list/deviceLabels';
import { formatSeenAgo } from '~/i18n/formatAgo';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { classNames } from '~/lib/dom/classNames';
import { revealOpened } from '~/lib/dom/layout';
import { dotted } from '~/lib/text';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { KeyRow } from '~/shell/ui/KeyRow';
import { type ExpiryChoice, expiryAt } from './expiry';
import { pairErrorText } from './pairCodes';
import { LetInForPicker, useDeviceLimits } from './pairFields';
import './pairing.css';

const answers = {
  member: { label: 'pairAsk.allow', done: 'pairAsk.allowedDone' },
  guest: { label: 'pairAsk.allowGuest', done: 'pairAsk.allowedGuestDone' },
  denied: { label: 'pairAsk.deny', done: 'pairAsk.deniedDone' },
} as const;
type Answer = keyof typeof answers;

const looks = ['primary', 'plain', 'danger'] as const;

/** A request's age is told in hours, however old it is. */
const askedAgo = (t: Translate, seconds: number) =>
  seconds < 3_600 ? formatSeenAgo(t, seconds) : t('home.hAgo', { n: Math.round(seconds / 3_600) });

/** Why a request can no longer be answered. Its status is the server's, except "gone". */
const overTexts: Record<string, TextKey> = { lapsed: 'pairAsk.lapsedHere', gone: 'pairAsk.goneHere' };
export const overText = (status: string): TextKey => overTexts[status] ?? 'pairAsk.answered';

interface PairApproveProps {
  request: PairRequest;
  /** The server that holds the request. */
  server: string;
  /** The question is the page's lead line. */
  big?: boolean;
  /** A remark that holds only until the request is answered. */
  foot?: string;
  /** Aborts when the user closes the question, which takes back an answer that hasn't gone out. */
  closed?: AbortSignal;
  /** Called when the server has taken an answer, with the line that tells the outcome. */
  onDone?: (outcome: string) => void;
}

/** Lets a device that asked to join in, as a member or a guest, or declines it. */
export function PairApprove({ request, server, big, foot, closed, onDone }: PairApproveProps) {
  const t = useTranslate();
  const now = useServerNowAt(30, server);
  const hasLimits = useDeviceLimits(server);
  const action = useAction();
  const [letInFor, setLetInFor] = useState<ExpiryChoice>('always');
  const [given, setGiven] = useState<Answer>();
  const { id, name, kind, from_ip: ip, code, status } = request;
  const suggestsGuest = request.suggested_role === 'guest';
  const offered: Answer[] = suggestsGuest ? ['guest', 'member', 'denied'] : ['member', 'guest', 'denied'];

  const doneText = (answer: Answer) => t(answers[answer].done, { name });
  const give = (answer: Answer) =>
    action.run(
      answer,
      async () => {
        if (answer === 'denied') await denyPairRequest(id, { server });
        else {
          const expires_at = hasLimits ? await expiryAt(server, letInFor) : undefined;
          if (closed?.aborted) return;
          await approvePairRequest({ id, role: answer, expires_at }, { server });
        }
        setGiven(answer);
        onDone?.(doneText(answer));
      },
      name,
    );

  const isOver = status !== 'pending' && !action.busy;
  const outcome = given ? doneText(given) : isOver && t(overText(status));
  return (
    <div className={classNames('pair-approve', big && 'big')} data-testid="pair-approve">
      <div>
        <p className="pair-question">{t('pairAsk.letIn', { name })}</p>
        <p className="hint">
          {dotted(
            kindLabel(t, kind),
            request.platform,
            request.asked_at > 0 && t('pairAsk.asked', { when: askedAgo(t, now - request.asked_at) }),
            ip && t('pairAsk.from', { ip }),
            code && t('pairAsk.codeIs', { code }),
          )}
        </p>
      </div>
      {/* The choice would push the keys away when it appeared. */}
      {hasLimits === undefined ? (
        <p className="hint">{t('settings.checking')}</p>
      ) : (
        <GrantKeys of={id} busy={action.busy} outcome={outcome && <Outcome>{outcome}</Outcome>}>
          {suggestsGuest && <p className="hint">{t('pairAsk.suggestGuest', { kind: kindLabel(t, kind || 'tv') })}</p>}
          {hasLimits && <LetInForPicker value={letInFor} busy={action.busy} onChange={setLetInFor} />}
          <KeyRow>
            {offered.map((answer, index) => (
              <BusyKey key={answer} look={looks[index]} busy={action.running === answer} onClick={() => give(answer)}>
                {t(answers[answer].label)}
              </BusyKey>
            ))}
          </KeyRow>
          {foot && <p className="hint">{foot}</p>}
        </GrantKeys>
      )}
      {!outcome && action.error && (
        <div ref={revealOpened}>
          <Outcome failed>{pairErrorText(t, action.error)}</Outcome>
        </div>
      )}
    </div>
  );
}
