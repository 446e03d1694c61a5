// This file is read by the build, which puts the script into the page: keep it free of imports.

/**
 * Asks once more for each script and style that has failed, past the browser's cache: while a new build is copied, a server
 * may send the page in place of a missing file, and say that it can be kept for good. Chromium takes that for a style
 * without rules. Of a module that isn't preloaded, only Vite's event tells. Safari refuses one whose preload has failed
 * until its file has been requested again. Code that loads later is then tried again where it is needed, in vain in some
 * browsers, so a file that was found isn't loaded again each time.
 *
 * When the app's start file doesn't load, nothing else could help: reloads the page, but only once, and not without a
 * network, since the browser would show its own error page. The files beside it may be wrong without a sign of it.
 */
export const retryBootScript = `{
  const found = new Set();
  const ask = async (file) => {
    if (found.has(file)) return;
    const answer = await fetch(file, { cache: 'reload' }).catch(() => {});
    if (answer?.ok && !/html/.test(answer.headers.get('Content-Type'))) found.add(file);
  };
  const askForAll = () =>
    Promise.all([...document.querySelectorAll('script[src], link[crossorigin]')].map(({ src, href }) => ask(src || href)));
  addEventListener('vite:preloadError', ({ payload }) => payload.message.match(/https?:.*/)?.map(ask));
  document.addEventListener('load', ({ target }) => {
    if (target.rel === 'stylesheet' && !target.sheet?.cssRules.length) ask(target.href);
  }, true);
  addEventListener('error', ({ target }) => {
    if (target.rel) ask(target.href);
    if (target.type !== 'module') return;
    const [opened] = performance.getEntriesByType('navigation');
    if (!opened || opened.type === 'reload') return askForAll();
    const retry = () => setTimeout(() => askForAll().then(() => location.reload()), 3000);
    if (navigator.onLine) retry();
    else addEventListener('online', retry, { once: true });
  }, true);
}`;
