/*
 * Turns the address of an approval link into a question that the user can answer. The query and
 * the stored pairings are reduced to one plain link object, which decides whether the request can
 * be loaded at all. From there the page ends in one of a few states: a note, a way to pair this
 * device first, a load state, or the keys of `PairApprove`.
 */
import { Link, useSearchParams } from 'react-router';
import { fetchPairRequest } from '~/core/api/devices/pairRequests';
import { statusOf } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { useDemoMode, usePairings } from '~/core/servers/pairingHooks';
import { type PairingEntry, pairingLabel } from '~/core/servers/pairings';
import { hostOf, normalizeBase } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Mark } from '~/shell/brand';
import { SubPage } from '~/shell/nav/SubPage';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { overText, PairApprove } from './PairApprove';
import { pairErrorText } from './pairCodes';
import './pairing.css';

/**
 * Reads the link that a new device shows, and finds the pairing through which this device can answer it. A link without a
 * server is about the page's.
 */
function readApprovalLink(params: URLSearchParams, pairings: PairingEntry[], pageServer: string) {
  const named = params.get('server');
  // An empty `server` parameter counts as none, hence `||`. Only a pairing in use will do, as the
  // request is fetched and answered through it.
  const pairing = pairings.find(({ inUse, server }) => inUse && isSameServer(server.base, named || pageServer));
  const base = normalizeBase(named || (pairing?.server.base ?? ''));
  // Upper case comes first, because the filter would drop small letters: "k7q 2mx" becomes
  // "K7Q2MX". Hyphens stay, and the result is cut to 12 characters below.
  const code = (params.get('code') ?? '').toUpperCase().replace(/[^A-Z0-9-]/g, '');
  return {
    id: params.get('pair') ?? '',
    code: code.slice(0, 12),
    base,
    serverName: pairing ? pairingLabel(pairing) : hostOf(base),
    signedIn: pairing !== undefined,
  };
}

/** The server was away or at fault, so asking again may help. */
function isTemporary(error: unknown): boolean {
  const status = statusOf(error);
  // Status 0 and 500 or more count as temporary. A 404, or an error without a status, does not,
  // and gets an error text instead.
  return status !== undefined && (status === 0 || status >= 500);
}

function CodeBox({ code }: { code: string }) {
  const t = useTranslate();
  if (!code) return null;
  return (
    <Section className="pair-code-card">
      <p>
        <span className="hint">{t('pairAsk.pasteInApp')}</span> <strong>{code}</strong>
      </p>
      <CopyKey text={code} label={t('pairAsk.copyCode')} />
    </Section>
  );
}

function Request({ id, code, base, serverName, signedIn }: ReturnType<typeof readApprovalLink>) {
  const t = useTranslate();
  // The key covers the server as well as the id, so the same id on another server is a different
  // load.
  const load = useLoad(signedIn && id ? [id, serverKeyAt(base)] : null, (signal) =>
    fetchPairRequest({ id }, { server: base, signal }),
  );

  // This and the next check come before the load is looked at, since its key is null in both
  // cases.
  if (!id) return <Note failed>{t('pairAsk.goneHere')}</Note>;
  if (!signedIn) {
    return (
      <>
        <Note>{t('pairAsk.signInFirst', { server: serverName || '—' })}</Note>
        <CodeBox code={code} />
        <Link className="key primary" to={base ? `/pairing?server=${encodeURIComponent(base)}` : '/pairing'}>
          {t('settings.pairThisDevice')}
        </Link>
      </>
    );
  }
  if (load.loading) return <LoadState of={load} loadingText={t('settings.checking')} />;

  const request = load.data?.request;
  // Both a failed load and an answer without a request end here. The code stays on screen, so that
  // it can still be copied into the app.
  if (!request) {
    return (
      <>
        {isTemporary(load.error) ? (
          <LoadState of={load} />
        ) : (
          <Note failed>{load.error ? pairErrorText(t, load.error) : t('pairAsk.goneHere')}</Note>
        )}
        <CodeBox code={code} />
      </>
    );
  }
  if (request.status !== 'pending') {
    return <Note>{t(overText(request.status))}</Note>;
  }
  const foot = serverName && t('pairAsk.approveFoot', { server: serverName });
  // The key gives each request a fresh `PairApprove`. Without it, the chosen time limit and the
  // answer given to one request would carry over to the next.
  return <PairApprove key={request.id} request={request} server={base} big foot={foot} />;
}

/** The page behind the link that a new device shows while it asks to join a server. */
export function ApprovePage() {
  const t = useTranslate();
  const [params] = useSearchParams();
  const stored = usePairings();
  // Demo mode passes no pairings, so a link with an id leads to the pairing link there, whatever
  // is stored.
  const link = readApprovalLink(params, useDemoMode() ? [] : stored, usePageServer());
  return (
    <SubPage title={t('pairAsk.approveTitle')} className="approve-page" testId="approve-page">
      <Mark size={56} />
      <Request {...link} />
    </SubPage>
  );
}
