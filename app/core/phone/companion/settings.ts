import * as v from 'valibot';
import { flag, list, texts } from '~/lib/data/fields';
import { askCompanion, dispatchPhoneEvent } from './bridges';
import { waitForCompanion, withTimeLimit } from './starting';
import { companionHasVersion } from './state';

export const canApplyPhoneSettings = () => companionHasVersion(5);

/** The companion passes the changes on to the networks first. */
const applyMs = 120_000;

const applied = v.looseObject({
  /** Changes that the companion passed on to the networks. */
  pushed: list(v.object({ ...texts('chat', 'what', 'error'), ok: flag })),
});

/** The result of the last settings push to the companion. */
export type AppliedSettings = v.InferOutput<typeof applied>;

/** Pushes the server's settings for the phone's chats to the companion. */
export async function applyPhoneSettings(settings: object): Promise<AppliedSettings | null> {
  try {
    if (!(await canApplyPhoneSettings())) return null;
    const applying = askCompanion('applySettings', { json: JSON.stringify(settings) });
    return v.parse(applied, await withTimeLimit(applying, applyMs));
  } catch {
    return null;
  } finally {
    dispatchPhoneEvent('mivora:phone-settings');
  }
}

/** Null when it was never given any. */
export const lastAppliedPhoneSettings = (): Promise<AppliedSettings | null> =>
  waitForCompanion(() => askCompanion('lastApplied')).then(
    (answer) =>
      v.is(v.record(v.string(), v.unknown()), answer) && Object.keys(answer).length ? v.parse(applied, answer) : null,
    () => null,
  );

/** Has the companion copy its chats now to where the settings say. */
export const phoneCopyNow = () => void askCompanion('copyNow').catch(() => {});
