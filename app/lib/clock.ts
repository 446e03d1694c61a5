import { useEffect, useState } from 'react';
import { whileUsed } from './async/whileUsed';
import { afterVisible, onPageVisibility, useOnReturn } from './dom/visibility';
import { createStore, useStore } from './store';
import { localDay } from './time';

/** The device's time in ms, read again at an interval while enabled, and when the page shows again. */
export function useTicker(enabled: boolean, intervalMs: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(() => setNow(Date.now()), intervalMs);
    return () => clearInterval(timer);
  }, [enabled, intervalMs]);
  useOnReturn(() => enabled && setNow(Date.now()));
  return now;
}

/** The time in seconds, as the servers count it, for ages and deadlines on screen. */
export const useNow = (stepSeconds: number): number => Math.floor(useTicker(true, stepSeconds * 1_000) / 1_000);

const today = createStore(localDay(new Date()));
const zoneNow = () => new Intl.DateTimeFormat().resolvedOptions().timeZone;
const timeZone = createStore(zoneNow());

function followDays(): () => void {
  const look = () => {
    today.set(localDay(new Date()));
    timeZone.set(zoneNow());
  };
  const timer = setInterval(look, 60_000);
  const unsubscribe = onPageVisibility(look);
  look();
  return () => {
    clearInterval(timer);
    unsubscribe();
  };
}
const watchDays = whileUsed(followDays);

/** Today's date on the device's calendar. What shows it is drawn again after midnight. */
export function useToday(): string {
  useEffect(watchDays, []);
  // Nobody may have watched it since yesterday.
  return useStore(today, () => localDay(new Date()));
}

/** The device's time zone. What formats a time with it is drawn again after a flight. */
export function useTimeZone(): string {
  useEffect(watchDays, []);
  return useStore(timeZone);
}

/** State that resets itself after it was on screen for some time, for "Copied" or a confirmation prompt. */
export function useTimedState<T>(ms: number | ((value: T) => number)): [T | undefined, (value?: T) => void] {
  const [held, hold] = useState<{ value: T; ms: number }>();
  useEffect(() => held && afterVisible(held.ms, () => hold(undefined)), [held]);
  const set = (value?: T) =>
    hold(value === undefined ? undefined : { value, ms: typeof ms === 'number' ? ms : ms(value) });
  return [held?.value, set];
}

/** A value once it has stayed the same for a while, such as the text of a search box. */
export function useSettled<T>(value: T, ms: number, initial = value): T {
  const [settled, setSettled] = useState(initial);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled;
}
