// This file is read by the build, which puts the script into the page: keep it free of imports.

/**
 * When the app's start file doesn't load, nothing else could help: reloads the page, but only once, and not without a
 * network, since the browser would show its own error page.
 */
export const retryBootScript = `addEventListener('error', ({ target }) => {
  const [opened] = performance.getEntriesByType('navigation');
  if (target.type !== 'module' || !opened || opened.type === 'reload') return;
  const retry = () => setTimeout(() => location.reload(), 3000);
  if (navigator.onLine) retry();
  else addEventListener('online', retry, { once: true });
}, true);`;
