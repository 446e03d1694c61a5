/*
 * Finds a device that waits to be let in and puts the question to the user. A request comes in
 * ready from the owner, or from a link's code, a scanned QR code or a typed code, and is kept in
 * one state. One with a `pub` came through the relay: it is answered here, with a code minted on
 * the chosen server. Others go to the approval that the request list uses too. Either way the
 * question then gives place to a line with the outcome.
 */
import { ScanLine } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PairRequest } from '~/core/api/devices/pairRequests';
import { canScanQr, scanQr } from '~/core/native/files/capture';
import { isSameServer } from '~/core/net/routing/byServer';
import { serversInUse } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { withoutDirectionMarks } from '~/lib/text';
import { useBackClose } from '~/shell/overlay/backStack';
import { KeySigns } from '~/shell/pairing/relay/KeySigns';
import { answerRelayRequest, findRelayRequest, type RelayFound } from '~/shell/pairing/relay/relay';
import { parseRelayCode } from '~/shell/pairing/relay/relayCode';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { type ExpiryChoice, expiryAt } from './expiry';
import { PairApprove } from './PairApprove';
import { findByCode, formatPairCode, mintPairCodeRetrying, relayErrorText } from './pairCodes';
import { FindCodeForm, LetInForPicker, useDeviceLimits } from './pairFields';

/** Makes a code on a server. The TV gets it together with that server's address. */
async function makeTvAnswer(device: string, base: string, name = '', expires_at?: number) {
  // A device let in this way can't pair others, as `enrol` is false.
  const { code, server } = await mintPairCodeRetrying(
    { device: withoutDirectionMarks(device), enrol: false, expires_at },
    { server: base },
  );
  // What the server says of itself comes first. If it names no server, or leaves a field empty,
  // the address and name passed in are used.
  return { base: server?.base || base, code, server_name: server?.name || name };
}

interface TvQuestionProps {
  /** The server whose devices the page shows. The user can choose another. */
  pageServer: string;
  request: RelayFound;
  /** Aborts when the user closes the question, which takes back an answer that hasn't gone out. */
  closed: AbortSignal;
  /** Called with the line that tells the outcome. */
  onAnswered: (outcome: string, allowed: boolean) => void;
}

function TvQuestion({ pageServer, request, closed, onAnswered }: TvQuestionProps) {
  const t = useTranslate();
  const action = useAction();
  // React calls the function once, on the first draw, so the choices stay put while the question
  // is open.
  const [servers] = useState(serversInUse);
  // Keeps the address as the list spells it, because the lookup below compares with `===`. If the
  // page's server isn't in the list this is undefined, and `server` falls back to `pageServer`.
  const [base, setBase] = useState(() => servers.find((one) => isSameServer(one.base, pageServer))?.base);
  const [letInFor, setLetInFor] = useState<ExpiryChoice>('always');
  const chosen = servers.find((server) => server.base === base);
  const server = chosen?.base ?? pageServer;
  // Undefined until it is known whether the server can limit a device's stay. The keys are not
  // drawn until then, so `allow` can't run without knowing. Choosing another server asks this
  // anew.
  const hasLimits = useDeviceLimits(server);
  // A nameless TV is called the same in the question, in the outcome and as the device name on the
  // server.
  const name = request.name || t('pairTv.aTv');
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => void box.current?.scrollIntoView({ block: 'center' }), []);

  // Works in the order expiry, code, answer. A failure in any step goes to `action` before
  // `onAnswered` is reached, so the question stays and shows the error.
  const allow = async () => {
    const until = hasLimits ? await expiryAt(server, letInFor) : undefined;
    const granted = await makeTvAnswer(name, server, chosen?.name, until);
    // Checked after the last wait before sending, so closing the question during either earlier
    // step still keeps the TV out. Only the signal stops it: if the component just goes away, the
    // answer is sent.
    if (closed.aborted) return;
    await answerRelayRequest(request, granted);
    onAnswered(t('pairAsk.allowedDone', { name }), true);
  };
  // Needs neither a code nor a server, only the relay. The `false` keeps the panel from calling
  // `onAllowed`.
  const deny = async () => {
    await answerRelayRequest(request, { deny: true });
    onAnswered(t('pairAsk.deniedDone', { name }), false);
  };

  // The signs of the key appear only for a request that isn't proven, where the user has to
  // compare them with the TV.
  return (
    <div ref={box} className="pair-approve">
      {servers.length > 1 && (
        <ChoiceList
          label={t('pairTv.whichServer')}
          value={base}
          options={servers.map((server) => ({ value: server.base, label: server.name }))}
          busy={action.busy}
          onChange={setBase}
        />
      )}
      <p className="pair-question">
        {chosen ? t('pairTv.pairWith', { name, server: chosen.name }) : t('pairAsk.letIn', { name })}
      </p>
      {!request.isProven && (
        <KeySigns pub={request.pub}>
          {t('pairTv.check')} {t('pairTv.checkOld')}
        </KeySigns>
      )}
      {hasLimits === undefined ? (
        <p className="hint">{t('settings.checking')}</p>
      ) : (
        <GrantKeys of={`${request.id} ${server}`} busy={action.busy}>
          {hasLimits && <LetInForPicker value={letInFor} busy={action.busy} onChange={setLetInFor} />}
          <KeyRow>
            <BusyKey look="primary" busy={action.running === 'allow'} onClick={() => action.run('allow', allow, name)}>
              {t('pairAsk.allow')}
            </BusyKey>
            <BusyKey look="danger" busy={action.running === 'deny'} onClick={() => action.run('deny', deny, name)}>
              {t('pairAsk.deny')}
            </BusyKey>
          </KeyRow>
        </GrantKeys>
      )}
      {action.error && <Note failed>{relayErrorText(t, action.error, 'answer')}</Note>}
    </div>
  );
}

interface PairTvPanelProps extends Pick<TvQuestionProps, 'pageServer' | 'closed'> {
  /** A code to look up at once. */
  code?: string;
  /** A TV that was found already. */
  asking?: RelayFound;
  /**
   * The panel doesn't abort `closed` itself. Its owner has to do that here, or an answer under way
   * still goes out.
   */
  onClose: () => void;
  onAllowed: () => void;
}

/** Answers a device that shows a code, such as a TV that asked to be paired through the public relay. */
export function PairTvPanel({ pageServer, code, asking, closed, onClose, onAllowed }: PairTvPanelProps) {
  const t = useTranslate();
  const search = useAction({ quiet: true });
  // `asking` counts only on the first draw. For another request the owner has to mount the panel
  // anew, for example with another `key`.
  const [found, setFound] = useState<PairRequest | RelayFound | undefined>(asking);
  // Empty means no outcome yet. With nothing found either, the search form shows, so clearing this
  // is enough to start on another device.
  const [outcome, setOutcome] = useState('');
  // A link has opened it with the page.
  useBackClose(!code, onClose);

  // Runs any kind of lookup in the same action, so they share one busy state and one error. If
  // `look` fails, `found` stays as it was.
  const find = (look: () => Promise<PairRequest | RelayFound>) =>
    search.run('find', async () => setFound(await look()));

  // The action's lock keeps an effect that runs twice from asking twice.
  const findFirst = useEffectEvent(() => {
    // A link's code is looked up only at the relay, while a typed one goes through `findByCode`,
    // which may return either kind of request.
    const first = formatPairCode(code ?? '');
    if (first) void find(() => findRelayRequest({ code: first }));
  });
  // Runs on mount only. The page that opens links counts them and uses the count as the panel's
  // key, so the same link opened twice is looked up again.
  useEffect(() => findFirst(), []);

  const findScanned = (text: string | null) => {
    // No text means that nothing was scanned, which is no error.
    if (!text) return;
    const scanned = parseRelayCode(text);
    if (scanned) void find(() => findRelayRequest(scanned));
    else search.setError(t('pairTv.notTvQr'));
  };
  const scan = () => {
    search.setNote();
    // The second handler covers only a failure of the scanner itself, so a failed lookup isn't
    // reported as a missing scanner.
    scanQr().then(findScanned, () => search.setError(t('pairing.noScanner')));
  };
  // Both kinds of question end here. Clearing `found` takes the question and its keys away, so it
  // can't be answered twice.
  const finish = (line: string, allowed: boolean) => {
    setFound(undefined);
    setOutcome(line);
    if (allowed) onAllowed();
  };

  return (
    <Section title={t('devices.pairTv')}>
      {!found && !outcome && (
        <>
          <p className="hint">{t('pairTv.lead')}</p>
          {canScanQr() && (
            <KeyRow>
              <Key waits={search.busy} onClick={scan}>
                <ScanLine size="1.1em" aria-hidden /> {t('pairTv.scan')}
              </Key>
            </KeyRow>
          )}
          <FindCodeForm busy={search.busy} onFind={(typed) => find(() => findByCode(typed, pageServer))} />
        </>
      )}
      {found &&
        ('pub' in found ? (
          <TvQuestion pageServer={pageServer} request={found} closed={closed} onAnswered={finish} />
        ) : (
          <PairApprove request={found} server={pageServer} closed={closed} onDone={(line) => finish(line, true)} />
        ))}
      {search.error && <Note failed>{relayErrorText(t, search.error, 'find')}</Note>}
      {outcome && <Outcome>{outcome}</Outcome>}
      <KeyRow>
        {outcome && <Key onClick={() => setOutcome('')}>{t('pairTv.another')}</Key>}
        <Key look={outcome ? 'primary' : 'quiet'} onClick={onClose}>
          {t(outcome ? 'common.close' : 'common.cancel')}
        </Key>
      </KeyRow>
    </Section>
  );
}
