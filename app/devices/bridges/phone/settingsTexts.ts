/*
 * Turns the ids, codes and counts that come with the phone settings into translated text. The
 * option builders map what the server offers to radio choices, and the other functions word a
 * refused change, a purge and the changes that did not reach a network. Small tables tie known ids
 * to text keys, and labelFrom does the lookup for them. Nothing here keeps state; each function
 * gets the translator from its caller.
 */
import { ApiError, errorText } from '~/core/model/apiError';
import type { AppliedSettings } from '~/core/phone/companion/settings';
import { networkName } from '~/core/phone/companion/status';
import type { LocalSettings } from '~/core/phone/sync/localSettings';
import { labelFrom } from '~/i18n/labelFrom';
import { formatList, formatNumber, type TextKey, type Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

type Choosable = LocalSettings['choosable'];

/**
 * An empty reason and the literal 'not built yet' share one translated text. Any other reason is
 * shown in the server's own words, untranslated.
 */
const whyLabel = (t: Translate, why: string) => (!why || why === 'not built yet' ? t('bridges.notBuiltYet') : why);

/** A server's option as a radio choice; one that is not available says why. */
const asChoice = (
  t: Translate,
  labels: Record<string, TextKey>,
  { id, available, why }: Choosable['backup'][number],
) => ({
  value: id,
  label: dotted(labelFrom(t, labels, id), !available && whyLabel(t, why)),
  disabled: !available,
});

const leavesLabels = {
  settings: 'bridges.leavesSettings',
  encrypted: 'bridges.leavesEncrypted',
  full: 'bridges.leavesFull',
} as const;

const leavesNotes = {
  settings: 'bridges.leavesSettingsNote',
  encrypted: 'bridges.leavesEncryptedNote',
  full: 'bridges.leavesFullNote',
} as const;

/** The choices of what leaves the phone. */
export const leavesPhoneOptions = (t: Translate, choosable: Choosable) =>
  choosable.leaves_phone.map((option) => ({
    ...asChoice(t, leavesLabels, option),
    hint: option.explain || labelFrom(t, leavesNotes, option.id, ''),
  }));

const backupLabels = {
  server: 'bridges.backupToServer',
  drive: 'bridges.backupToDrive',
  off: 'bridges.backupToOff',
} as const;

/** The choices of where the nightly backup goes. */
export const backupTargets = (t: Translate, choosable: Choosable) =>
  choosable.backup.map((option) => asChoice(t, backupLabels, option));

const refusals = {
  not_available: 'bridges.settingsNotAvailable',
  unknown_network: 'bridges.settingsUnknownNetwork',
  field_not_accepted: 'bridges.settingsRefused',
  guest: 'bridges.settingsGuest',
} as const;

/** Why the server did not save a change. */
export function phoneSettingsErrorText(t: Translate, error: unknown): string {
  // Only an ApiError has the status and payload that are read below.
  if (!(error instanceof ApiError)) return errorText(error);
  // This is the text for a refusal whose code is not in the table: a 403 is then worded as a
  // guest's refusal, and any other status shows the server's message.
  const otherwise = error.status === 403 ? t('bridges.settingsGuest') : error.message;
  // A payload without a code becomes the string 'undefined', which matches no entry.
  return labelFrom(t, refusals, String(error.payload.code), otherwise);
}

export const purgedText = (t: Translate, messages: number) =>
  messages === 1 ? t('bridges.purgedOne') : t('bridges.purged', { n: formatNumber(messages) });

const pushLabels = {
  mute: 'bridges.pushMute',
  pin: 'bridges.pushPin',
  archive: 'bridges.pushArchive',
  read: 'bridges.pushUnread',
  mark: 'bridges.pushUnread',
} as const;

/** The changes that the companion could not pass on to the networks; empty if there are none. */
export function pushFailureSummary(t: Translate, applied: AppliedSettings | null | undefined): string {
  const failures = (applied?.pushed ?? [])
    .filter(({ ok }) => !ok)
    .map(({ chat, what, error }) => {
      // 'local:abc:x' gives 'abc'. The last dot demands a character after the second colon, so
      // 'local:abc:' gives undefined and the line goes without a network name.
      const network = /^local:([^:]+):./.exec(chat)?.[1];
      // Undoing shares the label of doing: 'unmute' is looked up as 'mute' and 'unpin' as 'pin'.
      // Anything containing 'unread' is looked up as 'read', wherever the word stands.
      const action = labelFrom(t, pushLabels, what.includes('unread') ? 'read' : what.replace(/^un/, ''), what);
      return `${network ? `${networkName(network)}: ` : ''}${action}${error && ` (${error})`}`;
    });
  // The chat is not part of a line, so two chats of one network that fail alike give equal lines;
  // the Set keeps one of them.
  return failures.length > 0 ? t('bridges.pushedFailed', { list: formatList([...new Set(failures)]) }) : '';
}
