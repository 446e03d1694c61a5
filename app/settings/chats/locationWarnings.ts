/*
 * Turns the phone's location status into warning texts, at most one about permission and one about
 * location being off. Sharing without background permission while location is off gives both,
 * permission first.
 */
import type { PhoneLocationStatus } from '~/core/native/location/phoneLocation';
import type { TextKey } from '~/i18n/runtime';

type Status = Partial<PhoneLocationStatus>;

function permissionWarning({ refused, share, keep, background }: Status): TextKey | undefined {
  if (refused === 'background') return 'settings.locationRefusedBackground';
  if (refused === 'precise') return 'settings.locationRefusedPrecise';
  if (refused) return 'settings.locationRefused';
  // Reached only without a refusal: sharing and keeping need the background permission, asking
  // does not.
  return (share || keep) && !background ? 'settings.locationRefusedBackground' : undefined;
}

/** Why the location options that are switched on cannot work. */
export function locationWarnings(status: Status): TextKey[] {
  const permission = permissionWarning(status);
  const warnings = permission ? [permission] : [];
  if ((status.ask || status.share || status.keep) && !status.locationOn) warnings.push('settings.locationOff');
  return warnings;
}
