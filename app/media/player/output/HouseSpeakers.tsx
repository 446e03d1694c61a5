/*
 * Lists the house's speakers and sends each change of a switch or a volume as a "room" action of
 * the player. A row keeps its two values in `useSaved`, apart from each other, and both save
 * through the same function. The switch is sent at once, while the volume waits for the slider to
 * rest.
 */
import { type CSSProperties, useEffect, useRef } from 'react';
import type { AudioOutput, HouseSpeaker } from '~/core/api/speech/audioOutputs';
import { useTranslate } from '~/i18n/runtime';
import { useSaved } from '~/lib/async/useSaved';
import { usePlayer } from '~/media/player/usePlayer';
import '~/shell/ui/rows/controls.css';
import './houseSpeakers.css';

const volumeDelayMs = 300;

function SpeakerRow({ speaker: { id, label: room, connected, ...now } }: { speaker: HouseSpeaker }) {
  const t = useTranslate();
  const player = usePlayer();
  const volumeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Ends the wait of a pending volume early. It does nothing until the first change, and calling
  // it after the wait has ended is harmless, since a promise settles once.
  const sendVolume = useRef(() => {});
  // The user may leave the app right after the sheet.
  useEffect(() => () => sendVolume.current(), []);

  // Sends only the changed field with the speaker's id. The failure is reported and then rejected
  // again, so that `useSaved` learns of it too.
  const save = async (change: Partial<HouseSpeaker>) => {
    await player.send('room', { id, ...change }).catch((failure) => {
      player.fail(failure);
      return Promise.reject(failure);
    });
  };
  const on = useSaved(now.on, (next) => save({ on: next }));
  const volume = useSaved(now.volume, async (next) => {
    // If 40 follows 30 within 100 ms, the timer for 30 is cleared and only 40 goes out, 300 ms
    // after its own call.
    clearTimeout(volumeTimer.current);
    await new Promise<void>((resolve) => {
      sendVolume.current = resolve;
      volumeTimer.current = setTimeout(resolve, volumeDelayMs);
    });
    await save({ volume: next });
  });

  return (
    <div className="house-speaker">
      <label>
        <input
          type="checkbox"
          role="switch"
          className="ui-switch"
          aria-label={t('media.roomOn', { room })}
          checked={on.value}
          aria-checked={on.value}
          onChange={(event) => on.set(event.target.checked)}
        />
        <span>
          {room} {!connected && <small>{t('media.roomOffline')}</small>}
        </span>
      </label>
      <input
        type="range"
        className="ui-range"
        style={{ '--filled': volume.value / 100 } as CSSProperties}
        aria-label={t('media.roomVolume', { room })}
        min={0}
        max={100}
        value={volume.value}
        onChange={(event) => volume.set(event.target.valueAsNumber)}
      />
    </div>
  );
}

/** The speakers of the house, each with a switch and a volume. */
export function HouseSpeakers({ rooms }: { rooms: AudioOutput['rooms'] }) {
  const t = useTranslate();
  // `null` still draws the section, with a line that says so; a missing or empty list draws
  // nothing.
  if (rooms !== null && !rooms?.length) return null;
  return (
    <section className="house-speakers">
      <h3>{t('media.rooms')}</h3>
      {rooms === null && <p className="hint">{t('media.roomsDown')}</p>}
      {rooms?.map((speaker) => (
        <SpeakerRow key={speaker.id} speaker={speaker} />
      ))}
    </section>
  );
}
