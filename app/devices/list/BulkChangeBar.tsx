/*
 * Lets the user pick a change and, where it has choices, a target, then applies it to the selected
 * devices. The picks are kept as they were made and checked against the available changes at each
 * render, so a pick that is no longer offered falls back to a default. Revoking takes a second
 * step, in which a confirmation replaces the key.
 */
import { useState } from 'react';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { useTranslate } from '~/i18n/runtime';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { bulkChanges, runBulkChange } from './bulkChanges';
import type { Devices } from './useDevices';

interface BulkChangeBarProps {
  devices: Devices;
  selected: DeviceEntry[];
  onRevoked: () => void;
}

/** Applies one change to all selected devices. */
export function BulkChangeBar({ devices, selected, onRevoked }: BulkChangeBarProps) {
  const t = useTranslate();
  // Each pick replaces the whole object. Choosing another change therefore also drops the target
  // and an open confirmation.
  const [picked, pick] = useState<{ what?: string; to?: string; confirming?: boolean }>({});
  const changes = bulkChanges(t, devices);
  const change = changes.find(({ what }) => what === picked.what) ?? changes[0];
  if (!change) return null;

  const { what, choices } = change;
  // A role lets a device do more, so it has to be chosen.
  const preset = what === 'role' ? undefined : (choices[0]?.value ?? '');
  // Undefined means that the user still has to choose, which disables the key and stops apply. A
  // change without choices gets a preset that isn't undefined, so it can be applied.
  const to = choices.find(({ value }) => value === picked.to)?.value ?? preset;
  const { busy } = devices.action;
  // At zero the confirmation gives way to the disabled key, even if confirming is still set.
  const count = selected.length;
  const revokes = what === 'revoke';
  const toChoose = { value: null, label: t('devices.bulkPickRole'), disabled: true };
  const applyLabel = to === undefined ? toChoose.label : t('devices.bulkApply', { count });

  const apply = async () => {
    if (to === undefined) return;
    // Leaves out confirming, so the confirmation closes before the change runs and the key can
    // show that it is busy.
    pick({ what, to });
    // The parent hears of a revocation only once the run has reported success.
    if ((await runBulkChange(devices, change, to, selected)) && revokes) onRevoked();
  };

  return (
    <Section>
      <SelectRow
        label={t('devices.bulkWhat')}
        value={what}
        options={changes.map((one) => ({ value: one.what, label: one.label }))}
        busy={busy}
        onChange={(next) => pick({ what: next })}
      />
      {choices.length > 0 && (
        <SelectRow
          label={t('devices.bulkTo')}
          value={to ?? null}
          options={to === undefined ? [toChoose, ...choices] : choices}
          busy={busy}
          onChange={(next) => pick({ what, to: next ?? undefined })}
        />
      )}
      {picked.confirming && count > 0 ? (
        <Confirm
          danger
          question={t('devices.bulkRevokeConfirm', { count })}
          confirmLabel={t('devices.revoke')}
          onConfirm={apply}
          onCancel={() => pick({ what })}
        />
      ) : (
        <KeyRow>
          <BusyKey
            look={revokes ? 'danger' : 'primary'}
            busy={busy}
            disabled={count === 0 || to === undefined}
            onClick={revokes ? () => pick({ what, confirming: true }) : apply}
          >
            {count > 0 ? applyLabel : t('devices.bulkPick')}
          </BusyKey>
        </KeyRow>
      )}
    </Section>
  );
}
