/*
 * Leads through installing a server on the phone, polls whether one answers there, and helps to
 * keep it running. The page itself owns the polling and shows the install steps whatever the
 * result. KeepRunningPanel loads the device status and the setup state on its own, and hands the
 * latter to AdbSetupPanel, which starts and stops the setup. Progress comes back as events to
 * KeepRunningPanel, not as results of those keys.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Link } from 'react-router';
import { installerUrl, termuxBootListing, termuxListing } from '~/core/model/buildSettings';
import { deviceServerStatus, openDeviceServerPage } from '~/core/native/deviceServer';
import {
  type AdbSetupState,
  adbSetupState,
  onAdbSetupState,
  openAdbSetup,
  reapplyAdbSetup,
  startAdbSetup,
  stopAdbSetup,
} from '~/core/native/shell/adbSetup';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useOnReturn } from '~/lib/dom/visibility';
import { sleep } from '~/lib/time';
import { usePageContext } from '~/shell/ask/pageInView';
import { Mark } from '~/shell/brand';
import { SubPage } from '~/shell/nav/SubPage';
import { BusyKey } from '~/shell/ui/BusyKey';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { adbNotificationTexts, keepRunningNeeds, probeLocalServer } from './localServer';
import './phoneServer.css';

/**
 * Decides which keys the setup panel offers: in these stages only Stop, apart from the app info
 * key after a missing permission.
 */
const activeStages = ['waiting', 'code', 'reconnecting', 'running'];

/**
 * Covers the stages that need just one line of text. StageLine returns earlier for 'idle' and
 * 'failed', which would find nothing here.
 */
const stageTexts = {
  waiting: 'adb.waiting',
  code: 'adb.code',
  reconnecting: 'adb.reconnecting',
  running: 'adb.running',
  done: 'adb.done',
} as const;

function StageLine({ stage, detail }: Pick<AdbSetupState, 'stage' | 'detail'>) {
  const t = useTranslate();
  if (stage === 'idle') return null;
  if (stage !== 'failed') return <Note>{t(stageTexts[stage])}</Note>;
  // Tested before the general failure, which would otherwise print the bare word "off" in its
  // block of details.
  if (detail === 'off') return <Note failed>{t('adb.off')}</Note>;
  return (
    <>
      <Note failed>{t('adb.failed')}</Note>
      {detail && <pre>{detail}</pre>}
    </>
  );
}

/** The one-time fix, through wireless debugging, of the two settings that an app cannot change. */
function AdbSetupPanel({ state }: { state: AdbSetupState | null | undefined }) {
  const t = useTranslate();
  const [needsPermission, setNeedsPermission] = useState(false);
  // The defaults cover a state that is still loading or null: nothing is active, so the start key
  // shows and the reapply key doesn't.
  const { stage = 'idle', detail = '', applied = false } = state ?? {};
  const active = activeStages.includes(stage);

  // Takes either startAdbSetup or reapplyAdbSetup, as both accept the notification texts. A result
  // of 'permission' brings up the failure note and the key to the app info page; any other result
  // leaves them hidden.
  const begin = async (setUp: typeof startAdbSetup) => {
    setNeedsPermission(false);
    setNeedsPermission((await setUp(adbNotificationTexts())) === 'permission');
  };

  return (
    <Section title={t('adb.title')}>
      <p>{t('adb.what')}</p>
      <p className="hint">{t('adb.cautionBanking')}</p>
      <p className="hint">{t('adb.cautionWifi')}</p>
      <ol className="server-steps">
        <li>
          <p>{t('adb.step1')}</p>
          <Key onClick={() => openAdbSetup('about')}>{t('adb.openAbout')}</Key>
        </li>
        <li>
          <p>{t('adb.step2')}</p>
          <Key onClick={() => openAdbSetup('developer')}>{t('adb.openDeveloper')}</Key>
        </li>
        <li>
          <p>{t('adb.step3')}</p>
        </li>
      </ol>
      {needsPermission && <Note failed>{t('adb.permission')}</Note>}
      <StageLine stage={stage} detail={detail} />
      <KeyRow>
        {needsPermission && <Key onClick={() => openAdbSetup('appinfo')}>{t('adb.openAppInfo')}</Key>}
        {!active && applied && <Key onClick={() => begin(reapplyAdbSetup)}>{t('adb.reapply')}</Key>}
        {active && <Key onClick={stopAdbSetup}>{t('adb.stop')}</Key>}
        {!active && stage !== 'done' && (
          <Key look="primary" onClick={() => begin(startAdbSetup)}>
            {t(stage === 'failed' ? 'adb.tryAgain' : 'adb.start')}
          </Key>
        )}
      </KeyRow>
    </Section>
  );
}

/** One thing that Android must allow. Its children, the way to allow it, show only while it does not. */
const Requirement = ({ met = false, text, children }: { met?: boolean; text: string; children: ReactNode }) => (
  <ListRow className="server-requirement" data-met={met} icon={met ? <CircleCheck /> : <TriangleAlert />} label={text}>
    {!met && children}
  </ListRow>
);

/** Checks what Android needs to leave the server running. Shows only where Termux is installed. */
function KeepRunningPanel() {
  const t = useTranslate();
  const server = useLoad('status', deviceServerStatus);
  const adb = useLoad('adb', adbSetupState);
  const status = server.data;
  // Undefined as long as there is no status. A setup state that hasn't loaded doesn't hold the
  // panel back.
  const needs = status && keepRunningNeeds(status, adb.data);

  // Allowing something happens outside this page, so both answers are asked for again on return.
  useOnReturn(() => {
    server.reload();
    adb.reload();
  });
  // Puts each pushed state straight into the loaded data, so the panel follows the setup without
  // polling. Only 'done' also reloads the status, because battery exemption and child limit come
  // from there.
  const takeState = useEffectEvent((state: AdbSetupState) => {
    adb.setData(state);
    if (state.stage === 'done') server.reload();
  });
  // Subscribes once per mount, and hands React what onAdbSetupState returns as the cleanup. The
  // arrow around takeState keeps the effect event from being passed on itself.
  useEffect(() => onAdbSetupState((state) => takeState(state)), []);

  // Set before the automatic reapplying begins and never cleared, so it lasts until the panel
  // unmounts.
  const hasReapplied = useRef(false);
  // While the status is being read again, as after a setup that just finished, the old one says nothing.
  const reapplies = needs?.reapplies && !server.loading;
  // A lost exemption with an applied fix makes `reapplies` true once the status has finished
  // loading. If that setup ends in 'done' without regaining the exemption, the value turns true a
  // second time, and the ref stops another round. The user can still reapply by hand.
  useEffect(() => {
    if (!reapplies || hasReapplied.current) return;
    hasReapplied.current = true;
    void reapplyAdbSetup(adbNotificationTexts());
  }, [reapplies]);

  // Shows nothing while the status loads or where Termux is missing. The hooks above have run by
  // then, as their order must not depend on this.
  if (!status?.termux || !needs) return null;
  const { batteryExempt, boot } = status;
  return (
    <>
      <Section title={t('device.keepTitle')} testId="keep-running">
        <List>
          <Requirement met={batteryExempt} text={t(batteryExempt ? 'device.batteryOk' : 'device.batteryNo')}>
            <Key onClick={() => openDeviceServerPage('battery')}>{t('device.batteryOpen')}</Key>
          </Requirement>
          <Requirement met={boot} text={t(boot ? 'device.bootOk' : 'device.bootNo')}>
            <WebLink url={termuxBootListing} className="key">
              {t('device.bootGet')}
            </WebLink>
          </Requirement>
          {needs.childLimit !== false && (
            <Requirement text={t(needs.childLimit ? 'device.limitOn' : 'device.limitUnknown')}>
              <Key onClick={() => openDeviceServerPage('developer')}>{t('device.limitOpen')}</Key>
            </Requirement>
          )}
        </List>
      </Section>
      {needs.offersFix && <AdbSetupPanel state={adb.data} />}
    </>
  );
}

/**
 * The pause between two probes. A probe gives up after 2,000 ms, well within it.
 */
const probeMs = 5_000;
/** Most probes end too soon for anybody to see them. */
const shownMs = 500;
/**
 * Shown and copied from this one constant, so both are the same. With -f, curl passes no error
 * page on to bash if the download fails with an HTTP error, and -L follows redirects.
 */
const installLine = `curl -fsSL ${installerUrl} | bash`;

/** Helps to install a server on the phone itself, and to keep it running. */
export function LocalServerPage() {
  const t = useTranslate();
  // Undefined until the first probe has ended, which tells "still checking" from "not found".
  const [found, setFound] = useState<boolean>();
  const check = useAction({ quiet: true });
  // Needs no error handling, since probeLocalServer resolves to false when nothing answers.
  const probe = () => probeLocalServer().then(setFound);
  usePoller(probe, () => probeMs);
  // Keeps the key busy for the longer of the two: a probe that ends after 40 ms still shows for
  // 500 ms, and one that runs into its limit for about 2,000 ms.
  const checkAgain = () => check.run('check', () => Promise.all([probe(), sleep(shownMs)]));
  // Has three outcomes: the checking text before the first result, the found text for true, and
  // plain false otherwise. False hides the note, and lets the page summary fall back to the lead.
  const status = found === undefined ? t('device.checking') : found && t('device.found');
  const title = t('device.title');
  usePageContext({ label: title, summary: status || t('device.lead') });

  const bar = (
    <>
      <Link className="icon back" to="/welcome" title={t('common.back')} aria-label={t('common.back')}>
        ←
      </Link>
      <h1>{title}</h1>
    </>
  );

  return (
    <SubPage title={title} bar={bar} className="local-server-page" testId="local-server-page">
      <div className="server-lead">
        <Mark size={56} />
        <p>{t('device.lead')}</p>
        {status && <Note>{status}</Note>}
      </div>
      <Section>
        <ol className="server-steps">
          <li>
            <p>{t('device.step1')}</p>
            <WebLink url={termuxListing} className="key">
              {t('device.getTermux')}
            </WebLink>
          </li>
          <li>
            <p>{t('device.step2')}</p>
            <pre>{installLine}</pre>
            <CopyKey look="primary" text={installLine} />
          </li>
          <li>
            <p>{t('device.step3')}</p>
            <p className="hint">{t('device.battery')}</p>
          </li>
        </ol>
      </Section>
      <BusyKey busy={check.busy} onClick={checkAgain}>
        {t('device.checkAgain')}
      </BusyKey>
      <KeepRunningPanel />
    </SubPage>
  );
}
