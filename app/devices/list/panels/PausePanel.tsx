import type { DeviceEntry } from '~/core/api/devices/devices';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { Check, CheckList } from '~/shell/ui/rows/CheckList';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

interface PausePanelProps {
  device: DeviceEntry;
  others: DeviceEntry[];
  /** The list of devices is open, though none may be ticked yet. */
  picking: boolean;
  setPicking: (open: boolean) => void;
  /** Without a list, the devices that it pauses for stay as they are. */
  onChange: (on: boolean, devices?: string[]) => void;
}

/** Whether what plays on a device pauses while someone talks, and for which devices. */
export function PausePanel({ device, others, picking, setPicking, onChange }: PausePanelProps) {
  const t = useTranslate();
  const { pause_here: on, pause_for: chosen } = device;
  const forAll = chosen.length === 0 && !picking;

  const setOn = (next: boolean) => {
    setPicking(false);
    onChange(next);
  };
  const setForAll = (next: boolean) => {
    setPicking(!next);
    if (next && chosen.length > 0) onChange(true, []);
  };
  const toggle = (id: string) => {
    const next = toggled(chosen, id);
    setPicking(next.length > 0);
    onChange(true, next);
  };

  return (
    <div>
      <SwitchRow label={t('devices.pauseHere')} hint={on && t('devices.pauseHint')} checked={on} onChange={setOn} />
      {on && (
        <CheckList label={t('devices.pauseFor')}>
          <Check
            label={t('devices.pauseAnyone')}
            checked={forAll}
            disabled={others.length === 0}
            onChange={setForAll}
          />
          {!forAll &&
            others.map(({ id, name }) => (
              <Check key={id} label={name} checked={chosen.includes(id)} onChange={() => toggle(id)} />
            ))}
        </CheckList>
      )}
    </div>
  );
}
