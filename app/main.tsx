import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { createBrowserRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { wireCore } from '~/core/wire';
import { currentLanguage, loadLanguage } from '~/i18n/runtime';
import '~/shell/ui/styles.css';
import { preloadScreen, routes } from './routes/table';

wireCore();
preloadScreen(location.pathname);
await loadLanguage(currentLanguage());

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <StrictMode>
      <RouterProvider router={createBrowserRouter(routes)} />
    </StrictMode>,
  );
}
