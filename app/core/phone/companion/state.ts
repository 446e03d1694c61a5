import * as v from 'valibot';
import { cachedFor } from '~/lib/async/cached';
import { field, flag, maybe, number, text } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { askCompanion, dispatchPhoneEvent, hasCompanionMethod, tryCompanion } from './bridges';
import { untilStarted, waitForCompanion } from './starting';

const companionState = v.object({
  installed: flag,
  /** The user lets this app use the companion. */
  granted: flag,
  /** 0 until the companion's service has started. */
  version: number,
  installedAt: maybe(v.number()),
  /** Why the state is incomplete. */
  error: text,
});
type CompanionState = v.InferOutput<typeof companionState>;

const readState = async () => v.parse(companionState, await askCompanion('state'));

const isUsableState = ({ installed, granted, version }: CompanionState, atLeast = 2) =>
  installed && granted && version >= atLeast;

/** Why a companion that is there can't be used yet. */
const whyIncomplete = ({ installed, granted, version, error }: CompanionState) =>
  installed && granted && !version ? error : '';

const usableForMs = 30_000;
const usable = cachedFor(usableForMs, async () => isUsableState(await untilStarted(readState, whyIncomplete)));

/** Whether the companion is usable, once it has started. Cached for 30 seconds; rejects when it can't say. */
export const isCompanionUsable = async () => hasCompanionMethod('state') && usable.get();

/** Whether the companion is there in at least this version, once it has started. */
export async function companionHasVersion(atLeast: number): Promise<boolean> {
  try {
    const state = await waitForCompanion(readState, whyIncomplete);
    usable.keep(isUsableState(state));
    return isUsableState(state, atLeast);
  } catch {
    return usable.keep(false);
  }
}

export const isCompanionInstalled = () =>
  readState().then(
    ({ installed }) => installed,
    () => false,
  );

/** The companion's current version, or 0 if unknown. */
export const companionVersion = () =>
  readState().then(
    ({ version }) => version,
    () => 0,
  );

/** Brings the companion app to the front. */
export const openCompanion = () => tryCompanion('open');

const askedKey = 'mivora.phoneBridges.asked';

/** Asks the user for access to the companion, once per install. */
export async function askPhoneBridgesAccess(): Promise<void> {
  try {
    const { installed, granted, installedAt = 0 } = await readState();
    if (!installed || granted || readStored(askedKey) === String(installedAt)) return;
    writeStored(askedKey, String(installedAt));
    const given = v.parse(field('granted', flag), await askCompanion('ask'));
    usable.drop();
    if (given) dispatchPhoneEvent('mivora:phone-bridges');
  } catch {
    // Without an answer the chats of the phone are simply not listed.
  }
}
