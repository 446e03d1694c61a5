import { useState } from 'react';
import { Link } from 'react-router';
import { installerUrl, termuxListing } from '~/core/buildSettings';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { usePageContext } from '~/shell/ask/pageInView';
import { Mark } from '~/shell/brand/Mark';
import { SubPage } from '~/shell/nav/SubPage';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { KeepRunningPanel } from './KeepRunningPanel';
import { probeLocalServer } from './localServer';
import './phoneServer.css';

const probeMs = 5_000;
const installLine = `curl -fsSL ${installerUrl} | bash`;

/** Helps to install a server on the phone itself, and to keep it running. */
export function LocalServerPage() {
  const t = useTranslate();
  const [found, setFound] = useState<boolean>();
  const { runNow: probeNow } = usePoller(
    () => probeLocalServer().then(setFound),
    () => probeMs,
  );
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
      <Key onClick={probeNow}>{t('device.checkAgain')}</Key>
      <KeepRunningPanel />
    </SubPage>
  );
}
