import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { sendMusicAction } from '~/core/api/media/music';
import type { AudioOutput, HouseSpeaker } from '~/core/api/speech/audioOutputs';
import { errorText } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { usePlayer } from '~/media/player/usePlayer';
import '~/shell/ui/rows/controls.css';
import './houseSpeakers.css';

const volumeDelayMs = 300;

type Change = Partial<Pick<HouseSpeaker, 'on' | 'volume'>>;

function SpeakerRow({ speaker, onError }: { speaker: HouseSpeaker; onError: (text: string) => void }) {
  const t = useTranslate();
  const player = usePlayer();
  const [override, setOverride] = useState<Change>({});
  const volumeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(volumeTimer.current), []);
  const { id, label: room, connected, on, volume } = { ...speaker, ...override };

  const send = async (change: Change) => {
    await sendMusicAction('room', { id, ...change }).then(player.take, (failure) =>
      onError(t('media.failed', { error: errorText(failure) })),
    );
    setOverride({});
  };
  const turn = (to: boolean) => {
    setOverride({ ...override, on: to });
    void send({ on: to });
  };
  const setVolume = (to: number) => {
    setOverride({ ...override, volume: to });
    clearTimeout(volumeTimer.current);
    volumeTimer.current = setTimeout(() => send({ volume: to }), volumeDelayMs);
  };

  return (
    <div className="house-speaker">
      <label>
        <input
          type="checkbox"
          role="switch"
          className="ui-switch"
          aria-label={t('media.roomOn', { room })}
          checked={on}
          aria-checked={on}
          onChange={(event) => turn(event.target.checked)}
        />
        <span>
          {room} {!connected && <small>{t('media.roomOffline')}</small>}
        </span>
      </label>
      <input
        type="range"
        className="ui-range"
        style={{ '--filled': volume / 100 } as CSSProperties}
        aria-label={t('media.roomVolume', { room })}
        min={0}
        max={100}
        value={volume}
        onChange={(event) => setVolume(event.target.valueAsNumber)}
      />
    </div>
  );
}

/** The speakers of the house, each with a switch and a volume. */
export function HouseSpeakers({ rooms, onError }: { rooms: AudioOutput['rooms']; onError: (text: string) => void }) {
  const t = useTranslate();
  if (rooms !== null && !rooms?.length) return null;
  return (
    <section className="house-speakers">
      <h3>{t('media.rooms')}</h3>
      {rooms === null && <p className="hint">{t('media.roomsDown')}</p>}
      {rooms?.map((speaker) => (
        <SpeakerRow key={speaker.id} speaker={speaker} onError={onError} />
      ))}
    </section>
  );
}
