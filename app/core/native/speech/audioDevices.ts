import * as v from 'valibot';
import { translate } from '~/i18n/runtime';
import { storedStore, textCodec } from '~/lib/store';

type AudioDeviceKind = 'mic' | 'speaker';

interface AudioDevice {
  id: string;
  label: string;
}

const chosen = {
  mic: storedStore('mivora.webMic', v.string(), '', textCodec),
  speaker: storedStore('mivora.webSpeaker', v.string(), '', textCodec),
};

/** The browser's id of the device that the user chose for this page, empty for the system's own choice. */
export const chosenAudioDevice = (kind: AudioDeviceKind) => chosen[kind].get();
export const chooseAudioDevice = (kind: AudioDeviceKind, id: string) => chosen[kind].set(id);
export const onAudioDeviceChoice = (kind: AudioDeviceKind, listener: () => void) => chosen[kind].subscribe(listener);

/** Whether this browser lets a page choose its audio output. */
export const canChooseSpeaker = () => 'setSinkId' in (globalThis.HTMLMediaElement?.prototype ?? {});

/** Sends a player to the chosen speaker, or to the system's when that one is gone. */
export async function applyChosenSpeaker(player: HTMLMediaElement): Promise<void> {
  if (!canChooseSpeaker()) return;
  const speaker = chosenAudioDevice('speaker');
  try {
    await player.setSinkId(speaker);
  } catch {
    if (speaker) await player.setSinkId('').catch(() => {});
  }
}

const inputs = { mic: 'audioinput', speaker: 'audiooutput' } as const;
const names = { mic: 'speech.webMic', speaker: 'speech.webSpeaker' } as const;

export const stopTracks = (stream: MediaStream | undefined) => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

/** Whether `getUserMedia` failed because the page may not use the microphone. */
export const isAccessRefused = (error: unknown) => error instanceof DOMException && error.name === 'NotAllowedError';

/** Opens the microphone that the user chose, or the system's if that one is gone. */
export async function openChosenMicrophone(audio: MediaTrackConstraints = {}): Promise<MediaStream> {
  const deviceId = chosenAudioDevice('mic');
  const open = (wanted: MediaTrackConstraints) => navigator.mediaDevices.getUserMedia({ audio: wanted });
  if (!deviceId) return open(audio);
  // Without `exact`, Chrome takes the system's all the same.
  return open({ ...audio, deviceId: { exact: deviceId } }).catch((error) => {
    if (isAccessRefused(error)) throw error;
    return open(audio);
  });
}

const listDevices = async () => (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? [];

/**
 * The available audio devices. Browsers reveal their labels only after microphone access, so `askForLabels` opens it
 * briefly.
 */
export async function listAudioDevices(kind: AudioDeviceKind, askForLabels = false): Promise<AudioDevice[]> {
  const ofKind = (device: MediaDeviceInfo) => device.kind === inputs[kind];
  let devices = await listDevices();
  if (askForLabels && devices.some((device) => ofKind(device) && !device.label)) {
    stopTracks(await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => undefined));
    devices = await listDevices();
  }
  return devices
    .filter((device) => ofKind(device) && !['', 'default', 'communications'].includes(device.deviceId))
    .map(({ deviceId, label }, at) => ({ id: deviceId, label: label || `${translate(names[kind])} ${at + 1}` }));
}
