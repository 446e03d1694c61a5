/*
 * Offers a choice taken from `stage_auto` and, below it, a line about what the device shows now.
 * The list and the stop key share `onChange`, so a `StageChoice` can be 'stop' as well as 'off' or
 * 'always'.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import type { StageChoice } from '~/devices/list/model/deviceChanges';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';

interface StagePanelProps {
  device: DeviceEntry;
  rows: DeviceEntry[];
  onChange: (choice: StageChoice) => void;
}

/** Whether a device shows Now playing by itself, and a way to stop what another device sent to it. */
export function StagePanel({ device, rows, onChange }: StagePanelProps) {
  const t = useTranslate();
  // Either this or `stage_live` brings up the line, but the stop key needs this one.
  const wasSent = device.stage === 'on';
  // A sender that is missing from `rows` leaves this undefined: the line then names nobody, and
  // the stop key stays.
  const sender = wasSent ? rows.find(({ id }) => id === device.stage_by) : undefined;
  return (
    <div>
      <ChoiceList<StageChoice>
        label={t('devices.stage')}
        hint={device.stage_auto && t('devices.stageHint')}
        value={device.stage_auto ? 'always' : 'off'}
        options={[
          { value: 'off', label: t('devices.stageOff') },
          { value: 'always', label: t('devices.stageAuto') },
        ]}
        onChange={onChange}
      />
      {(wasSent || device.stage_live) && (
        <div className="stage-showing">
          <Note>{sender ? t('devices.stageSent', { name: sender.name }) : t('devices.stageLive')}</Note>
          {wasSent && <Key onClick={() => onChange('stop')}>{t('stage.stop')}</Key>}
        </div>
      )}
    </div>
  );
}
