import * as v from 'valibot';
import { reportBlackScreen } from '~/core/api/devices/devices';
import { isNative } from '~/core/native/bridge';
import { isCoveredWhileOn } from '~/core/native/screen';
import { statusOf } from '~/core/net/apiError';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { storedStore, textForm } from '~/lib/store';

/** Whose questions the server reads out in full while this device is black. */
export const reaches = ['thread', 'pinned', 'all'] as const;
export type BlackReach = (typeof reaches)[number];

export const blackReach = storedStore<BlackReach>('mivora.blackReach', v.picklist(reaches), 'thread', textForm);
export const readBlackReach = blackReach.get;

const checkEveryMs = 3_000;
const repeatAfterMs = 30_000;

let started = false;
/** The server takes no such reports. */
let refused = false;
let black = false;
let lastReport = 0;
/** The server may still believe that the device is black. */
let owesOff = false;
let session = '';

async function report(): Promise<void> {
  if (refused) return;
  const on = black;
  const device = currentPairingInfo()?.device_id || 'app';
  lastReport = performance.now();
  owesOff = !on;
  try {
    await (on ? reportBlackScreen(true, device, session, readBlackReach()) : reportBlackScreen(false, device));
    if (!on && !black) owesOff = false;
  } catch (error) {
    // Any other failure is made good by a later check.
    if (statusOf(error) === 404) refused = true;
  }
}

function reportIfBlack(): void {
  if (black) report();
}

/** Names the thread under the black screen; empty without one. */
export function setBlackSession(id: string): void {
  if (id === session) return;
  session = id;
  reportIfBlack();
}

export function setBlackReach(reach: BlackReach): void {
  blackReach.set(reach);
  reportIfBlack();
}

async function check(): Promise<void> {
  const now = currentPairingInfo() !== null && (await isCoveredWhileOn());
  const isDue = now ? performance.now() - lastReport >= repeatAfterMs : owesOff;
  if (now === black && !isDue) return;
  black = now;
  await report();
}

/** Tells the server, for the life of the page, whether the phone shows a black screen and over which thread. */
export function startBlackReport(): void {
  if (started || !isNative()) return;
  started = true;
  check();
  const timer = setInterval(() => (refused ? clearInterval(timer) : check()), checkEveryMs);
  window.addEventListener('pagehide', () => {
    if (!black) return;
    black = false;
    report();
  });
}
