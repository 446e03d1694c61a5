/*
 * Draws a switch and, while it is on, a list of the other devices that can be mirrored. It keeps
 * no ticks of its own: what is checked is worked out from the props on each render. A change
 * leaves through `onChange` as the whole new list of ids.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import { fetchFollowState } from '~/core/api/devices/stage';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { toggled } from '~/lib/data/lists';
import { Note } from '~/shell/ui/Note';
import { Check, CheckList } from '~/shell/ui/rows/CheckList';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

interface MirrorPanelProps {
  device: DeviceEntry;
  others: DeviceEntry[];
  /** The id of this device. */
  self: string;
  /** Whether the current server can be asked what the device shows now. */
  canAsk: boolean;
  onChange: (devices: string[]) => void;
}

/** Which other devices' view a device mirrors. */
export function MirrorPanel({ device, others, self, canAsk, onChange }: MirrorPanelProps) {
  const t = useTranslate();
  // A filled `follow_from` wins over `follow`, which otherwise counts as a list of one.
  const stored = device.follow_from.length > 0 ? device.follow_from : [device.follow ?? ''];
  // Ids without an entry in `others` are dropped here. A device that mirrors only such ids shows
  // as off, and the next change sends a list without them.
  const followed = stored.filter((id) => others.some((other) => other.id === id));
  const on = followed.length > 0;
  // Switching on starts with this device if it is in the list, else with the first one. An empty
  // list gives undefined, which disables the switch.
  const usual = (others.find(({ id }) => id === self) ?? others[0])?.id;
  const showing = useLoad(canAsk && on ? followed : null, fetchFollowState).data?.name;

  return (
    <div>
      <SwitchRow
        label={t('devices.follow')}
        hint={on && t('devices.followHint')}
        checked={on}
        disabled={!usual}
        onChange={(next) => onChange(next && usual ? [usual] : [])}
      />
      {on && (
        <CheckList label={t('devices.followWhich')} hint={followed.length > 1 && t('devices.followLast')}>
          {others.map(({ id, name }) => (
            <Check
              key={id}
              label={name}
              checked={followed.includes(id)}
              onChange={() => onChange(toggled(followed, id))}
            />
          ))}
          {showing && <Note>{t('devices.followNow', { name: showing })}</Note>}
        </CheckList>
      )}
    </div>
  );
}
