import { useLayoutEffect } from 'react';
import { readTab, writeTab } from '~/lib/storage';
import type { MediaTab } from './tabNames';

const tolerancePx = 2;
const patienceMs = 3_000;
const takeOverEvents = ['touchstart', 'wheel', 'keydown'];

const placeKey = (tab: MediaTab) => `mivora.media.place.${tab}`;
const readTabPlace = (tab: MediaTab) => Number(readTab(placeKey(tab))) || 0;
const writeTabPlace = (tab: MediaTab, top: number) => writeTab(placeKey(tab), String(Math.round(top) || ''));

/** Scrolls to a tab's stored place, retrying while its list loads, and then stores where the user scrolls. */
function keepTabPlace(tab: MediaTab): () => void {
  const top = readTabPlace(tab);
  const deadline = performance.now() + patienceMs;
  const ended = new AbortController();
  let restoring = true;
  let frame = 0;

  const endRestore = () => {
    restoring = false;
    cancelAnimationFrame(frame);
  };
  const restore = () => {
    window.scrollTo({ top, behavior: 'instant' });
    if (Math.abs(window.scrollY - top) <= tolerancePx || performance.now() >= deadline) endRestore();
    else frame = requestAnimationFrame(restore);
  };

  // What appears above the rows a moment later, such as a tip, was there when the place was stored.
  const { style } = document.body;
  const allowAnchoring = () => style.removeProperty('overflow-anchor');
  style.setProperty('overflow-anchor', 'none');
  const anchorTimer = setTimeout(allowAnchoring, patienceMs);

  const options = { passive: true, signal: ended.signal };
  for (const type of takeOverEvents) window.addEventListener(type, endRestore, options);
  window.addEventListener('scroll', () => restoring || writeTabPlace(tab, window.scrollY), options);
  restore();
  return () => {
    endRestore();
    ended.abort();
    clearTimeout(anchorTimer);
    allowAnchoring();
  };
}

/** Gives every tab its own scroll position, once the page has its content. */
export function useTabScrollRestore(tab: MediaTab, ready: boolean): void {
  useLayoutEffect(() => (ready ? keepTabPlace(tab) : undefined), [tab, ready]);
}
