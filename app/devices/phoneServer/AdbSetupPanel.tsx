/*
 * Guides the user through a setup over wireless debugging, and shows how far it has come. The
 * stage, its detail and whether the fix was applied come in through the `state` prop; the panel
 * itself remembers only that the last attempt lacked a permission. Its keys start, repeat or stop
 * the setup through the native shell, whose progress then returns by way of the parent.
 */
import { useState } from 'react';
import {
  type AdbSetupState,
  openAdbSetup,
  reapplyAdbSetup,
  startAdbSetup,
  stopAdbSetup,
} from '~/core/native/shell/adbSetup';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { adbNotificationTexts } from './localServer';

/**
 * While one of these stages lasts, Stop takes the place of the start and reapply keys. A setup
 * that is idle, done or failed can be begun.
 */
const activeStages = ['waiting', 'code', 'reconnecting', 'running'];

/**
 * Has no entry for 'idle' and 'failed', so StageLine must deal with both before it looks a text up
 * here.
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
  // The detail 'off' has a text of its own. Any other detail that isn't empty is printed as it
  // came, below the general failure note.
  if (detail === 'off') return <Note failed>{t('adb.off')}</Note>;
  return (
    <>
      <Note failed>{t('adb.failed')}</Note>
      {detail && <pre>{detail}</pre>}
    </>
  );
}

/** The one-time fix, through wireless debugging, of the two settings that an app cannot change. */
export function AdbSetupPanel({ state }: { state: AdbSetupState | null | undefined }) {
  const t = useTranslate();
  const [needsPermission, setNeedsPermission] = useState(false);
  // A state that is null or still undefined counts as idle and never applied, so the panel then
  // offers a plain start.
  const { stage = 'idle', detail = '', applied = false } = state ?? {};
  const active = activeStages.includes(stage);

  // Serves both the first setup and the reapplying. The old permission note goes before the
  // attempt, and returns only if this one also resolves to 'permission'.
  const begin = async (setUp: typeof startAdbSetup) => {
    setNeedsPermission(false);
    setNeedsPermission((await setUp(adbNotificationTexts())) === 'permission');
  };

  return (
    <Section title={t('adb.title')} testId="adb-setup">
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
