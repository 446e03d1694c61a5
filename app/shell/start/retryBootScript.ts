// This file is read by the build, which puts the script into the page: keep it free of imports.

/**
 * When the app's start file doesn't load, nothing else could help: reloads the page, but only once, and not without a
 * network, since the browser would show its own error page. Code that loads later is tried again where it is needed, but
 * Safari refuses a module whose preload has failed until its file has been requested once more.
 */
export const retryBootScript = `addEventListener('error', ({ target }) => {
  if (target.rel === 'modulepreload') fetch(target.href).catch(() => {});
  const [opened] = performance.getEntriesByType('navigation');
  if (target.type !== 'module' || !opened || opened.type === 'reload') return;
  const retry = () => setTimeout(() => location.reload(), 3000);
  if (navigator.onLine) retry();
  else addEventListener('online', retry, { once: true });
}, true);`;
