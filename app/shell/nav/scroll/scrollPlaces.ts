import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { type Location, useLocation, useNavigationType } from 'react-router';
import { readTab, writeTab } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { useBackClose } from '~/shell/overlay/backStack';
import { ScrollKeeper, type ScrollPlace, scrollPlace } from './ScrollKeeper';

const readPlace = (key: string) => parseStored<ScrollPlace | undefined>(readTab(key), scrollPlace, undefined);
const savePlace = (key: string, place: ScrollPlace) => writeTab(key, JSON.stringify(place));
const atTop: ScrollPlace = { top: 0, links: [] };

const entryKey = (historyKey: string, box = '') => `mivora.place.${historyKey}${box}`;

let pageKeeper: ScrollKeeper | undefined;
const page = () => {
  pageKeeper ??= new ScrollKeeper(document.documentElement);
  return pageKeeper;
};

/** A part of a page that scrolls the window in place of what was there before. Without a key its place isn't kept. */
interface Part {
  key?: string;
}
const parts: Part[] = [];
let pageKey = '';

const shownKey = () => (parts.length > 0 ? parts.at(-1)?.key : pageKey);

function returnToShown(): void {
  const key = shownKey();
  if (key) page().returnTo(readPlace(key) ?? atTop);
  else page().stop();
}

function openPart(part: Part): () => void {
  parts.push(part);
  returnToShown();
  return () => {
    parts.splice(parts.indexOf(part), 1);
    returnToShown();
  };
}

/** Gives a tab of a page a place of its own under this storage key. It outlives the visit. */
export function useTabPlace(key: string): void {
  useLayoutEffect(() => openPart({ key }), [key]);
}

/** For what opens in place of a page's content and has a back key. The content then comes back where it was left. */
export function useInnerPage(close: () => void): void {
  useLayoutEffect(() => openPart({}), []);
  useBackClose(true, close);
}

export const scrollPageToTop = () => page().toTop();

/** Keeps the same rows in sight while the page is built anew. */
export const keepScrollPlace = () => page().returnTo(page().place);

function followWindow(): () => void {
  history.scrollRestoration = 'manual';
  const remember = () => {
    const key = shownKey();
    if (key && !page().isKeeping) savePlace(key, page().place);
  };
  window.addEventListener('scroll', remember, { passive: true });
  return () => window.removeEventListener('scroll', remember);
}

/**
 * Opens every page at its top, or at the element that its address names, and on the way back where it was left. Used
 * once, around all pages.
 */
export function useScrollPlaces(): void {
  const location = useLocation();
  const type = useNavigationType();
  const shownPath = useRef('');

  const arrive = useEffectEvent(({ key, pathname, hash }: Location) => {
    const before = readPlace(pageKey);
    const isFirst = pageKey === '';
    const isSamePage = type === 'REPLACE' && pathname === shownPath.current;
    shownPath.current = pathname;
    pageKey = entryKey(key);
    if (isSamePage && before) savePlace(pageKey, before);
    if (isSamePage || parts.length > 0) return;
    // The user may have begun to read the first page before this code had loaded.
    if (isFirst && type === 'POP' && scrollY > 0) return savePlace(pageKey, page().place);

    const place = type === 'POP' && readPlace(pageKey);
    if (place) page().returnTo(place);
    else if (hash) page().showElement(hash.slice(1));
    else page().toTop();
  });
  useLayoutEffect(followWindow, []);
  useLayoutEffect(() => arrive(location), [location]);
}

/** Does the same for a box that scrolls by itself, which takes the returned ref. */
export function useBoxPlace() {
  const storageKey = entryKey(useLocation().key, '.box');
  const box = useRef<HTMLDivElement>(null);
  const keeper = useRef<ScrollKeeper>(null);

  const start = useEffectEvent((area: HTMLElement) => {
    keeper.current = new ScrollKeeper(area);
    keeper.current.returnTo(readPlace(storageKey) ?? atTop);
  });
  useLayoutEffect(() => {
    if (box.current) start(box.current);
    return () => keeper.current?.stop();
  }, []);
  // A page that rewrites its address gets another key, which must know the place at once.
  useLayoutEffect(() => {
    const area = box.current;
    const remember = () => {
      if (keeper.current) savePlace(storageKey, keeper.current.place);
    };
    remember();
    area?.addEventListener('scroll', remember, { passive: true });
    return () => area?.removeEventListener('scroll', remember);
  }, [storageKey]);
  return box;
}
