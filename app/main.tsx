import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { createBrowserRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { wireCore } from '~/core/wire';
import { currentLanguage, loadLanguage, loadSheetTexts } from '~/i18n/runtime';
import { loadCode, setTextsOfLateCode } from '~/lib/async/lazyPart';
import { allowTranslation } from '~/lib/dom/translatedText';
import { installDemoServer } from '~/shell/demo/installDemoServer';
import { followViewport } from '~/shell/gestures/keyboard';
import { loadFonts } from '~/shell/start/bootCover';
import '~/shell/ui/styles.css';
import { preloadScreen, routes } from './routes/table';

/** Names the history entry that a new document begins with, as the router names all others. Called before it starts. */
function nameFirstEntry(): void {
  const { state } = history;
  if (!state?.key) history.replaceState({ ...state, key: String(Date.now()) }, '');
}

function render(): void {
  const root = document.getElementById('root');
  if (!root) return;
  createRoot(root).render(
    <StrictMode>
      <RouterProvider router={createBrowserRouter(routes)} />
    </StrictMode>,
  );
}

/** For when code is missing that the start needs. Chrome up to version 153 never asks for it again. */
const reload = () => location.reload();

function start(): void {
  allowTranslation();
  loadFonts();
  followViewport();
  wireCore();
  setTextsOfLateCode(loadSheetTexts);
  installDemoServer();
  nameFirstEntry();
  preloadScreen(location.pathname);
  void loadLanguage(currentLanguage())
    .catch(() => loadLanguage('en'))
    .then(render, reload);
}

if ('any' in AbortSignal && 'canParse' in URL) start();
else
  void loadCode(() => import('~/shell/start/olderBrowsers')).then(({ addMissingFeatures }) => {
    addMissingFeatures();
    start();
  }, reload);
