/*
 * Shows a pending approval request, whether it runs through the relay or through a server.
 * `useShown` brings both kinds into one shape, which `RequestCode` draws as QR code, typed code
 * and countdown. The remaining time is worked out anew at each render and also decides whether a
 * new code is offered. What the keys do is left to the callbacks.
 */
import type { PairAsk } from '~/core/pairing/pair/waits';
import { hostOf } from '~/core/servers/serverBase';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useNow } from '~/lib/clock';
import { Qr } from '~/shell/controls/Qr';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { PairingBar } from './PairingBar';
import type { PairingState } from './pairingState';
import { KeySigns } from './relay/KeySigns';
import { relayPairLink } from './relay/relayCode';

/** The approval URL for the phone, including the code. */
function approveLink({ approve, code }: PairAsk): string {
  // With no URL the result is empty and no QR code is drawn; with no code the URL is used as it
  // is.
  if (!approve || !code) return approve;
  // For code `AB12`, `/approve` becomes `/approve?code=AB12`, and `/approve?x=1` becomes
  // `/approve?x=1&code=AB12`. `URLSearchParams` escapes characters that would break the query.
  return `${approve}${approve.includes('?') ? '&' : '?'}${new URLSearchParams({ code })}`;
}

/**
 * What both kinds of request have in common on screen. `expires` is in milliseconds, and `picture`
 * is the text to encode as a QR code, not an image.
 */
interface Shown {
  expires: number;
  device: string;
  code: string;
  picture: string;
  scan: string;
  orType: string;
  /** This device's key, where the phone gets it through the relay. */
  pub?: string;
}

/**
 * The relay request wins if both are set. Its spread also carries `pub` along, which is what makes
 * the key signs appear. The result is undefined once no request is left, for example when only an
 * end reason is being shown.
 */
function useShown({ relay, ask }: PairingState): Shown | undefined {
  const t = useTranslate();
  if (relay) {
    return { ...relay, picture: relayPairLink(relay), scan: t('pairAsk.scanAny'), orType: t('pairAsk.orTypeTv') };
  }
  if (!ask) return undefined;
  // A server without a name of its own is called by its host.
  const server = ask.serverName || hostOf(ask.base);
  return { ...ask, picture: approveLink(ask), scan: t('pairAsk.scan', { server }), orType: t('pairAsk.orType') };
}

/**
 * When `left` reaches 0 the countdown turns into the expired text in the failure style, while the
 * code itself stays visible.
 */
function RequestCode({ request, left }: { request: Shown; left: number }) {
  const t = useTranslate();
  return (
    <>
      {request.picture && <Qr text={request.picture} label={t('pairAsk.qrLabel')} className="pair-ask-qr" />}
      <p>{request.scan}</p>
      <p className="hint">{request.orType}</p>
      <p className="pair-ask-code" data-testid="pair-ask-code">
        {request.code}
      </p>
      {request.pub && <KeySigns pub={request.pub}>{t('pairAsk.checkPhone')}</KeySigns>}
      <p className={left ? 'hint' : 'failed'} data-testid="pair-ask-left">
        {left ? t('devices.expiresIn', { time: formatClock(left) }) : t('devices.expired')}
      </p>
      <p className="hint">{t('pairAsk.thisDevice', { name: request.device })}</p>
    </>
  );
}

interface RequestViewProps {
  state: PairingState;
  firstRun: boolean;
  onAgain: () => void;
  onCancel: () => void;
  onBack: () => void;
}

/** Shows the QR code and the code with which a phone approves this device. */
export function RequestView({ state, firstRun, onAgain, onCancel, onBack }: RequestViewProps) {
  const t = useTranslate();
  const now = useNow(1);
  const request = useShown(state);
  // `now` counts seconds, so `expires` is divided first: 90,500 ms at second 30 leaves 60.5, shown
  // as 60. Past expiry the value is held at 0. Without a request it is 0 too, so the key for a new
  // code appears in both cases.
  const left = request ? Math.max(0, Math.floor(request.expires / 1_000 - now)) : 0;
  const { askEnded, error, status, busy } = state;
  // Closing by Back does the same as the cancel key. The bar's own back control calls `onBack`
  // instead.
  useBackClose(true, onCancel);
  return (
    <>
      <PairingBar title={t('pairAsk.title')} back={firstRun ? undefined : '/settings'} onBack={onBack} />
      <main className="settings pair-wait" data-testid="pair-ask">
        {request && <RequestCode request={request} left={left} />}
        {askEnded ? (
          <Note failed testId="pair-ask-ended">
            {askEnded}
          </Note>
        ) : (
          error && <Note failed>{error}</Note>
        )}
        <div className="pair-keys">
          {(askEnded || !left) && (
            <Key look="primary" data-testid="pair-ask-again" busy={busy} onClick={onAgain}>
              {t('pairAsk.newCode')}
            </Key>
          )}
          <Key data-testid="pair-ask-cancel" onClick={onCancel}>
            {t(askEnded ? 'common.back' : 'common.cancel')}
          </Key>
        </div>
        {status && <Note>{status}</Note>}
      </main>
    </>
  );
}
