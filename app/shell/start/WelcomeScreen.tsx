/*
 * Offers a new user the ways into the app: pairing, the demo, the map and, on Android, the device
 * page. Three of the keys just navigate. The demo first has to start its server and switch the
 * mode, so it runs in a transition whose pending state keeps its key busy. An app that is already
 * paired is sent to the start page instead.
 */
import { useTransition } from 'react';
import { useNavigate } from 'react-router';
import { enterDemoMode } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { Wordmark } from '~/shell/brand/Wordmark';
import { startDemoServer } from '~/shell/demo/startDemoServer';
import { Key } from '~/shell/ui/Key';
import { usePaired } from './pairingHooks';
import { Redirect } from './Redirect';

const isAndroid = /android/i.test(navigator.userAgent);

/**
 * The mode changes only after the demo server has started: if the start fails, the app stays out
 * of demo mode.
 */
async function enterDemo(): Promise<void> {
  await startDemoServer();
  enterDemoMode();
}

/** The first thing a new user sees: what the app is for, and the ways into it. */
export function WelcomeScreen() {
  const t = useTranslate();
  const navigate = useNavigate();
  const paired = usePaired();
  const [entering, enter] = useTransition();
  // Stays below the hooks, which must run in the same order on each render.
  if (paired) return <Redirect to="/" />;

  const lookAround = () =>
    enter(async () => {
      await enterDemo();
      // Replaces the entry, so that Back does not return here.
      navigate('/', { replace: true });
    });
  return (
    <main className="settings welcome">
      <h1 className="brand-hero">
        <Mark size={72} />
        <span className="wordmark">
          <Wordmark />
        </span>
        <span className="tagline">{t('about.tagline')}</span>
      </h1>
      <p className="lead">{t('welcome.lead')}</p>
      <ul className="welcome-points">
        <li>{t('welcome.pointRead')}</li>
        <li>{t('welcome.pointReply')}</li>
        <li>{t('welcome.pointHear')}</li>
      </ul>
      <p className="hint">{t('welcome.server')}</p>
      <div className="welcome-actions">
        <Key look="primary" onClick={() => navigate('/pairing')}>
          {t('welcome.connect')}
        </Key>
        {isAndroid && <Key onClick={() => navigate('/device')}>{t('welcome.device')}</Key>}
        <Key busy={entering} onClick={lookAround}>
          {t('welcome.lookAround')}
        </Key>
        <Key onClick={() => navigate('/maps')}>{t('welcome.map')}</Key>
      </div>
      <p className="hint">{t('welcome.lookAroundHint')}</p>
      <p className="hint">{t('welcome.mapHint')}</p>
    </main>
  );
}
