/*
 * Shows a switch for speaking the replies in this page, and pickers for the microphone and the
 * speaker where the browser supports them. Both pickers share one version number, which is part of
 * their load key, so raising it reads both lists again. That happens when the browser reports a
 * device change, and after a press on a picker that had no real names to show.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import {
  canChooseSpeaker,
  chooseAudioDevice,
  chosenAudioDevice,
  listAudioDevices,
  onAudioDeviceChoice,
} from '~/core/native/speech/audioDevices';
import { hasWebSpeechRecognition } from '~/core/native/speech/canListen';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Pill } from '~/shell/ui/Pill';
import { Select } from '~/shell/ui/rows/Select';
import { SpeakerIcon } from '~/speech/player/kit/icons';
import { setWebSpeakHere, useWebSpeakHere } from './webSpeakHere';
import './output.css';

type DeviceKind = Parameters<typeof listAudioDevices>[0];

interface DevicePickerProps {
  kind: DeviceKind;
  label: string;
  /** Changes when the devices may have. */
  version: number;
  /** Called when the browser may have revealed the devices' names. */
  onAsked: () => void;
}

function DevicePicker({ kind, label, version, onAsked }: DevicePickerProps) {
  const t = useTranslate();
  // The previous devices stay while a new version loads, so the select does not lose its options
  // for a moment.
  const { data: devices = [] } = useLoad([kind, version], () => listAudioDevices(kind), { keepPrevious: true });
  const chosen = useSyncExternalStore(
    (listener) => onAudioDeviceChoice(kind, listener),
    () => chosenAudioDevice(kind),
  );
  // Before the microphone is allowed, a browser numbers the devices or lists none at all.
  const unnamed = devices.every((device, index) => device.label === `${label} ${index + 1}`);
  // Pressing the select asks for names while the list is empty, since every is true for no
  // devices, or while it reads like Microphone 1, Microphone 2. Once one device has another label,
  // nothing is asked.
  const askForNames = () => {
    if (unnamed) void listAudioDevices(kind, true).then(onAsked);
  };
  return (
    <label className="web-device">
      <span>{label}</span>
      <Select
        value={chosen}
        onPointerDown={askForNames}
        onChange={({ target }) => chooseAudioDevice(kind, target.value)}
      >
        <option value="">{t('speech.webDefault')}</option>
        {devices.map((device) => (
          <option key={device.id} value={device.id}>
            {device.label}
          </option>
        ))}
      </Select>
    </label>
  );
}

/** In a browser: whether this page speaks the replies, and which microphone and speaker it uses. */
export function WebDevicePills() {
  const t = useTranslate();
  const speakHere = useWebSpeakHere();
  const [version, setVersion] = useState(0);
  const reread = () => setVersion((count) => count + 1);
  useEffect(() => {
    const onChange = () => setVersion((count) => count + 1);
    // Browsers leave mediaDevices undefined on a page that is not a secure context, hence the
    // optional calls.
    navigator.mediaDevices?.addEventListener('devicechange', onChange);
    return () => navigator.mediaDevices?.removeEventListener('devicechange', onChange);
  }, []);

  const picker = { version, onAsked: reread };
  return (
    <div className="pills web-devices" data-testid="web-devices">
      <Pill on={speakHere} title={t('speech.webSpeakHereHint')} onClick={() => setWebSpeakHere(!speakHere)}>
        <SpeakerIcon /> {t('speech.webSpeakHere')}
      </Pill>
      {hasWebSpeechRecognition() && <DevicePicker kind="mic" label={t('speech.webMic')} {...picker} />}
      {canChooseSpeaker() && <DevicePicker kind="speaker" label={t('speech.webSpeaker')} {...picker} />}
    </div>
  );
}
