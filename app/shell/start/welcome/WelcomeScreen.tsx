/*
 * Shows the welcome page to a user who has no pairing and no pending request, and redirects the
 * others. Its keys lead to pairing, to the maps and, in an Android browser, to the device page.
 * Another loads the demo on demand, enters it and opens the start page.
 */
import { Eye, MessageSquare, Volume2 } from 'lucide-react';
import { useNavigate } from 'react-router';
import { usePaired } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart, loadShownCode } from '~/lib/async/lazyPart';
import { useAction } from '~/lib/async/useAction';
import { Mark, Wordmark } from '~/shell/brand';
import { useFollow } from '~/shell/notices/useFollow';
import { hasPendingRequest } from '~/shell/pairing/visit';
import { Redirect } from '~/shell/start/redirects';
import { Key } from '~/shell/ui/Key';
import './WelcomeScreen.css';

const isAndroidBrowser = /android/i.test(navigator.userAgent);

/**
 * The module exports the note by name, so the loader picks that export out once the import has
 * resolved.
 */
const LazySignOutNote = lazyPart(async () => (await import('~/shell/profile/SignOutNote')).SignOutNote);

/**
 * Imported only when called, so the demo's code is not fetched just to show this page.
 */
const loadDemo = () => import('~/shell/demo/demoServer');

/** The first thing a new user sees: what the app is for, and the ways into it. */
export function WelcomeScreen() {
  const t = useTranslate();
  const navigate = useNavigate();
  const paired = usePaired();
  const follow = useFollow();
  const entering = useAction({ quiet: true });
  // Both redirects stand below the hooks, which must run in the same order at every render. A
  // pairing wins over a pending request.
  if (paired) return <Redirect to="/" />;
  if (hasPendingRequest()) return <Redirect to="/pairing" />;

  const lookAround = () =>
    entering.run('demo', async () => {
      // Taken before the first await, so that it dates from the press and can tell after loading
      // whether the user still waits for the result.
      const followed = follow();
      const { enterDemo } = await loadShownCode(loadDemo);
      // Loading may take a while. If the result is no longer awaited, the demo is not entered and
      // the user stays where they are.
      if (!followed.isAwaited()) return;
      enterDemo();
      // The demo is entered first, so '/' opens with it in place; `replace` keeps this page out of
      // the way of the back key.
      followed.goTo({ path: '/', replace: true });
    });
  return (
    <main className="settings welcome">
      <header className="brand-hero">
        <Mark size={72} />
        <h1 className="wordmark">
          <Wordmark />
        </h1>
        <p>{t('about.tagline')}</p>
      </header>
      <LazySignOutNote />
      <p className="lead">{t('welcome.lead')}</p>
      <ul className="welcome-points">
        <li>
          <Eye aria-hidden size="1.2em" />
          {t('welcome.pointRead')}
        </li>
        <li>
          <MessageSquare aria-hidden size="1.2em" />
          {t('welcome.pointReply')}
        </li>
        <li>
          <Volume2 aria-hidden size="1.2em" />
          {t('welcome.pointHear')}
        </li>
      </ul>
      <p className="hint">{t('welcome.server')}</p>
      <Key look="primary" onClick={() => navigate('/pairing')}>
        {t('welcome.connect')}
      </Key>
      <div className="welcome-actions">
        {isAndroidBrowser && <Key onClick={() => navigate('/device')}>{t('welcome.device')}</Key>}
        <Key busy={entering.busy} onClick={lookAround}>
          {t('welcome.lookAround')}
        </Key>
        <Key onClick={() => navigate('/maps')}>{t('welcome.map')}</Key>
      </div>
      <p className="hint">
        {t('welcome.lookAroundHint')} {t('welcome.mapHint')}
      </p>
    </main>
  );
}
