/*
 * Shows two limits of a device, when it stops working and which chats it sees, and hands changes
 * to the callbacks in the props. An undefined limit means the server has none, so its picker is
 * left out, while null means the limit exists but is not set. The pickers keep no copy of the
 * limits; after a change they show the new state once the device prop brings it.
 */
import { useState } from 'react';
import type { DeviceEntry, ScopeChoice } from '~/core/api/devices/devices';
import { expiryFor, expiryOptions, untilLabel } from '~/devices/pairing/expiry';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { Check, CheckList } from '~/shell/ui/rows/CheckList';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

interface DeviceLimitsProps {
  device: DeviceEntry;
  choices: ScopeChoice[];
  /** In seconds. */
  now: number;
  /** Null for never. */
  setExpiry: (at: number | null) => void;
  /** Null for every chat. */
  setScope: (projects: string[] | null) => void;
}

/**
 * A set expiry adds an option "set" in front, which names the current end. Picking it changes
 * nothing, and a choice for which expiryFor gives no time is sent as null.
 */
function ExpiryPicker({ device: { expires_at: at }, now, setExpiry }: DeviceLimitsProps) {
  const t = useTranslate();
  const options = expiryOptions(t, 'devices.stopsNever');
  return (
    <SelectRow
      label={t('devices.stopsWorking')}
      hint={t(at ? 'devices.stopsHintSet' : 'devices.stopsHint')}
      value={at ? 'set' : 'always'}
      options={at ? [{ value: 'set' as const, label: untilLabel(t, at, now) }, ...options] : options}
      onChange={(choice) => choice !== 'set' && setExpiry(expiryFor(choice) ?? null)}
    />
  );
}

/**
 * Choosing "some" sends nothing by itself, because no project is ticked yet. The first tick sends
 * the scope: with nothing ticked, ticking project a calls setScope with ["a"]. The last ticked
 * project is disabled, so unticking cannot send an empty list; the way back to every chat is
 * "all".
 */
function ScopePicker({ device: { scope }, choices, setScope }: DeviceLimitsProps) {
  const t = useTranslate();
  // "Some" was picked, and no project yet.
  const [picking, setPicking] = useState(false);
  const ticked = scope?.projects ?? [];
  // True for a stored scope, or while the user has yet to tick a first project.
  const seesSome = Boolean(scope) || picking;
  const someHint = ticked.length > 0 ? 'devices.seesSomeHint' : 'devices.seesPickHint';

  // Going back to "all" clears picking too, or the list would stay open after the scope is gone.
  // Null is sent just when there is a scope to remove.
  const pick = (sees: 'all' | 'some') => {
    setPicking(sees === 'some');
    if (sees === 'all' && scope) setScope(null);
  };

  return (
    <div>
      <SelectRow
        label={t('devices.sees')}
        hint={t(seesSome ? someHint : 'devices.seesAllHint')}
        value={seesSome ? 'some' : 'all'}
        options={[
          { value: 'all', label: t('devices.seesAll') },
          { value: 'some', label: t('devices.seesSome') },
        ]}
        onChange={pick}
      />
      {seesSome && (
        <CheckList label={t('devices.seesSome')} hideLabel>
          {choices.map(({ id, name }) => (
            <Check
              key={id}
              label={name || id}
              checked={ticked.includes(id)}
              disabled={ticked.length === 1 && ticked[0] === id}
              onChange={() => setScope(toggled(ticked, id))}
            />
          ))}
        </CheckList>
      )}
    </div>
  );
}

/** When a device stops working and which chats it sees, as far as the server has such limits. */
export const DeviceLimits = (props: DeviceLimitsProps) => (
  <>
    {props.device.expires_at !== undefined && <ExpiryPicker {...props} />}
    {props.device.scope !== undefined && props.choices.length > 0 && <ScopePicker {...props} />}
  </>
);
