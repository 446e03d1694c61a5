import * as v from 'valibot';
import { reportBlackScreen } from '~/core/api/devices/devices';
import { isNative } from '~/core/device/bridge';
import { statusOf } from '~/core/model/apiError';
import { isCoveredWhileOn } from '~/core/native/screen';
import { currentPairingInfo } from '~/core/servers/pairings';
import { serverStore } from '~/core/servers/serverStore';
import { storedStore, textCodec } from '~/lib/store';

/** Whose questions the server reads out in full while this device is black. */
export const reaches = ['thread', 'pinned', 'all'] as const;
export type BlackReach = (typeof reaches)[number];

export const blackReach = storedStore<BlackReach>('mivora.blackReach', v.picklist(reaches), 'thread', textCodec);
export const readBlackReach = blackReach.get;

const checkEveryMs = 3_000;
const repeatAfterMs = 30_000;

let started = false;
/** The current server does not support these reports. */
const refused = serverStore(false);
let black = false;
let lastReport = 0;
/** The server may still believe that the device is black. */
let offReportDue = false;
/** How many reports are on their way. */
let underWay = 0;
let session = '';

async function report(): Promise<void> {
  if (refused.get()) return;
  const on = black;
  const device = currentPairingInfo()?.device_id || 'app';
  lastReport = performance.now();
  offReportDue = !on;
  underWay += 1;
  try {
    await (on ? reportBlackScreen(true, device, session, readBlackReach()) : reportBlackScreen(false, device));
    if (!on && !black) offReportDue = false;
  } catch (error) {
    // Any other failure is retried by a later check.
    if (statusOf(error) === 404) refused.set(true);
  } finally {
    underWay -= 1;
  }
}

function reportIfBlack(): void {
  if (black) report();
}

/** Sets the thread behind the black screen; empty for none. */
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
  const isDue = now ? performance.now() - lastReport >= repeatAfterMs : offReportDue;
  // A server that doesn't answer must not collect the same report again and again.
  if (now === black && (!isDue || underWay)) return;
  black = now;
  await report();
}

/** Tells the server, for the life of the page, whether the phone shows a black screen and over which thread. */
export function startBlackReport(): void {
  if (started || !isNative()) return;
  started = true;
  check();
  setInterval(() => refused.get() || check(), checkEveryMs);
  window.addEventListener('pagehide', () => {
    if (!black) return;
    black = false;
    report();
  });
}
