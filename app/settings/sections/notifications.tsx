/*
 * Declares the notification and location entries and draws the notification section. The shared
 * notifier state is loaded once and handed down as a status, from which the smaller parts decide
 * whether they have anything to show. A change to it goes through one shared function that takes
 * the next status and the native call, so one error line at the end of the section serves them
 * all. The buzz and the default for opening in bubbles are kept apart from that status.
 */
import { useState } from 'react';
import { buzz, buzzOn, setBuzzOn } from '~/core/native/haptics';
import {
  type BackgroundNotifyStatus,
  type BubbleMode,
  setAlertLevels,
  setBackgroundNotify,
  setBubbleMode,
  setServerNotify,
} from '~/core/native/notify/backgroundNotify';
import { usePairings } from '~/core/servers/pairingHooks';
import type { PairedServer } from '~/core/servers/pairingStore';
import { pairingLabel } from '~/core/servers/pairings';
import { withoutSlash } from '~/core/servers/serverBase';
import type { TextKey } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { ErrorLine, Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { type TextsOf, useTexts } from '~/settings/page/texts';
import { LocationSection, locationTexts } from '~/settings/sections/LocationSection';
import { setBubbleByDefault, useBubbleByDefault } from '~/shell/bubble/byDefault';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

interface Props {
  status: BackgroundNotifyStatus;
}

const notificationTexts = [
  'settings.notifications',
  'settings.notifyNotPermitted',
  'settings.notifyOff',
  'settings.notifyOnNow',
  'settings.notifyOn',
  'settings.alertsFromServer',
  'settings.alertsNeeds',
  'settings.alertsWarn',
  'settings.bubblesFull',
  'settings.bubblesLight',
  'settings.bubblesConv',
  'settings.bubblesOff',
  'settings.bubbles',
  'settings.bubblesHint',
  'settings.bubbleDefault',
  'settings.bubbleDefaultHint',
  'settings.bubbleDefaultOff',
  'settings.bubbleDefaultPeople',
  'settings.bubbleDefaultAll',
  'settings.buzz',
  'settings.buzzHint',
  'settings.notifyFromServers',
  'settings.notifyClosed',
] as const;

function statusText(
  t: TextsOf<(typeof notificationTexts)[number]>,
  { permitted, enabled, state }: BackgroundNotifyStatus,
): string {
  // The order decides which text wins. A missing permission comes first, since notifications that
  // are enabled but not permitted should still read as not permitted. The state is added only when
  // there is one.
  if (!permitted) return t('settings.notifyNotPermitted');
  if (!enabled) return t('settings.notifyOff');
  return state ? t('settings.notifyOnNow', { state }) : t('settings.notifyOn');
}

function AlertLevels({ status }: Props) {
  const t = useTexts(notificationTexts);
  const { change } = useSettings().notifier;
  // A status without this field means there are no levels to set, so both switches are left out,
  // not only the one for warnings.
  if (status.alertsWarn === undefined) return null;
  // The two fields treat a missing value differently. A missing alertsNeeds counts as on, because
  // only an explicit false turns it off. Each switch sends just its own level, while the status
  // shown keeps the other one.
  return (
    <Stack title={t('settings.alertsFromServer')}>
      <SwitchRow
        label={t('settings.alertsNeeds')}
        checked={status.alertsNeeds !== false}
        onChange={(needs) => change({ ...status, alertsNeeds: needs }, () => setAlertLevels({ needs }))}
      />
      <SwitchRow
        label={t('settings.alertsWarn')}
        checked={status.alertsWarn}
        onChange={(warn) => change({ ...status, alertsWarn: warn }, () => setAlertLevels({ warn }))}
      />
    </Stack>
  );
}

const bubbleLabels = {
  full: 'settings.bubblesFull',
  light: 'settings.bubblesLight',
  conv: 'settings.bubblesConv',
  off: 'settings.bubblesOff',
} as const satisfies Record<BubbleMode, TextKey>;

function Bubbles({ status }: Props) {
  const t = useTexts(notificationTexts);
  const { change } = useSettings().notifier;
  if (!status.bubbles) return null;
  // The two floating modes, full and light, are offered only where bubbles can float. Otherwise
  // the choice is between conversation bubbles and none.
  const modes: BubbleMode[] = status.bubblesFloat ? ['full', 'light', 'conv', 'off'] : ['conv', 'off'];
  return (
    <ChoiceList
      label={t('settings.bubbles')}
      hint={t('settings.bubblesHint')}
      value={status.bubbles}
      options={modes.map((value) => ({ value, label: t(bubbleLabels[value]) }))}
      onChange={(bubbles) => change({ ...status, bubbles }, () => setBubbleMode(bubbles))}
    />
  );
}

function OpenInBubbles({ status: { bubblesFloat, bubbles } }: Props) {
  const t = useTexts(notificationTexts);
  const choice = useBubbleByDefault();
  // The choice makes sense only while floating bubbles are both possible and chosen. With the mode
  // at conv or off it disappears, but the stored choice is not touched here.
  if (!bubblesFloat || (bubbles !== 'full' && bubbles !== 'light')) return null;
  return (
    <ChoiceList
      label={t('settings.bubbleDefault')}
      hint={t('settings.bubbleDefaultHint')}
      value={choice}
      onChange={setBubbleByDefault}
      options={[
        { value: 'off', label: t('settings.bubbleDefaultOff') },
        { value: 'people', label: t('settings.bubbleDefaultPeople') },
        { value: 'all', label: t('settings.bubbleDefaultAll') },
      ]}
    />
  );
}

function Buzz() {
  const t = useTexts(notificationTexts);
  // The function itself is passed, not its result, so React calls it once for the first value.
  // From then on the local state drives the switch.
  const [on, setOn] = useState(buzzOn);
  const change = (next: boolean) => {
    setOn(next);
    setBuzzOn(next);
    // Gives a sample of the buzz when it is switched on. It comes after the setting is stored, so
    // the sample is played with the new setting in place.
    if (next) buzz('reply');
  };
  return <SwitchRow label={t('settings.buzz')} hint={t('settings.buzzHint')} checked={on} onChange={change} />;
}

/** The name by which the notifier knows a server. */
const notifierKey = ({ server }: PairedServer) => server.id ?? withoutSlash(server.base).toLowerCase();

function OtherServers({ status }: Props) {
  const t = useTexts(notificationTexts);
  const { change } = useSettings().notifier;
  // The current server has no row here. Pairings that are not in use are left out as well.
  const others = usePairings().filter(({ current, inUse }) => inUse && !current);
  const { serversOff } = status;
  // Without the list of silenced servers there is nothing to base the switches on, and without
  // other servers the title would stand alone.
  if (!serversOff || others.length === 0) return null;
  return (
    <Stack title={t('settings.notifyFromServers')}>
      {others.map((pairing) => {
        // The list names the servers that are off, so the switch is the inverse of it. Turning a
        // server off passes true for its key, turning it on passes false. The next status is
        // computed from the latest one rather than from this render, so two servers switched in
        // quick succession do not undo each other. The last argument differs per server and thus
        // keeps their changes apart.
        const key = notifierKey(pairing);
        return (
          <SwitchRow
            key={pairing.key}
            label={pairingLabel(pairing)}
            checked={!serversOff.includes(key)}
            onChange={(on) =>
              change(
                (now) => ({ ...now, serversOff: toggled(now.serversOff ?? [], key, !on) }),
                () => setServerNotify(key, on),
                `server ${key}`,
              )
            }
          />
        );
      })}
    </Stack>
  );
}

/** What the phone shows of new replies and alerts while the app is closed. */
function Notifications() {
  const t = useTexts(notificationTexts);
  const { value: status, change, error } = useSettings().notifier;
  if (!status) return null;
  // Alert levels, bubbles and other servers depend on background notifications being enabled and
  // vanish with them. The default for bubbles and the buzz stand outside that condition.
  return (
    <Section title={t('settings.notifications')}>
      <SwitchRow
        label={t('settings.notifyClosed')}
        hint={statusText(t, status)}
        checked={status.enabled}
        onChange={(enabled) => change({ ...status, enabled }, () => setBackgroundNotify(enabled))}
      />
      {status.enabled && <AlertLevels status={status} />}
      {status.enabled && <Bubbles status={status} />}
      <OpenInBubbles status={status} />
      <Buzz />
      {status.enabled && <OtherServers status={status} />}
      <ErrorLine text={error} />
    </Section>
  );
}

export const notificationsSections: SettingsSection[] = [
  {
    id: 'notifications',
    words: notificationTexts,
    needs: ({ notifier }) => [notifier.load],
    shows: ({ notifier }) => notifier.value,
    Content: Notifications,
  },
  {
    id: 'location',
    words: locationTexts,
    // Loads in two steps: the history is named only once the location value is present, so a phone
    // that gives no location value is never asked for its history here.
    needs: ({ location, locationHistory }) => [location.load, ...(location.value ? [locationHistory.load] : [])],
    shows: ({ location }) => location.value,
    Content: LocationSection,
  },
];
