import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { createBrowserRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { wireCore } from '~/core/wire';
import { currentLanguage, loadLanguage } from '~/i18n/runtime';
import { nameFirstEntry } from '~/shell/nav/scroll/nameFirstEntry';
import '~/shell/ui/styles.css';
import { preloadScreen, routes } from './routes/table';

wireCore();
nameFirstEntry();
preloadScreen(location.pathname);
await loadLanguage(currentLanguage()).catch(() => loadLanguage('en'));

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <StrictMode>
      <RouterProvider router={createBrowserRouter(routes)} />
    </StrictMode>,
  );
}
