/*
 * Shows a sheet that picks the output for music and controls the speakers of the house. Picking an
 * output first changes the sheet's own copy, then saves the target on the server, hands the answer
 * to the player and, if something was playing, asks the player to move it. The speaker rows work
 * apart from that: each keeps its own switch and volume through `useSaved` and sends changes as
 * `room` commands. The rows read `output.rooms` from the prop, so picking an output does not touch
 * them.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { type AudioOutput, type HouseSpeaker, setAudioTarget } from '~/core/api/speech/audioOutputs';
import { shownServer } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useSaved } from '~/lib/async/useSaved';
import { MoveNote } from '~/media/player/MoveNote';
import { usePlayer } from '~/media/player/MusicPlayer';
import { FailureNote } from '~/media/player/PlayerFailure';
import { positioned } from '~/media/player/playback';
import { Option, Options } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import '~/shell/ui/rows/controls.css';
import './outputChooser.css';

/**
 * How long the slider must rest before its volume is sent.
 */
const volumeDelayMs = 300;

function SpeakerRow({ speaker: { id, label: room, connected, ...now } }: { speaker: HouseSpeaker }) {
  const t = useTranslate();
  const player = usePlayer();
  const volumeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Ends the wait of the latest volume change early. It does nothing before the first change, and
  // on unmount it lets a waiting volume go out at once instead of after the delay.
  const sendVolume = useRef(() => {});
  // The user may leave the app right after the sheet.
  useEffect(() => () => sendVolume.current(), []);

  // Sends the changed field with the speaker's id, so a switch change carries no volume and the
  // other way round.
  const save = async (change: Partial<HouseSpeaker>) => {
    await player.send('room', { id, ...change });
  };
  const on = useSaved(now.on, (next) => save({ on: next }));
  // Waits for a pause in the dragging. If a second call comes within the delay, clearing the timer
  // leaves the first promise unsettled, so its `save` never runs: of 40 and then 45, just 45 is
  // sent.
  const volume = useSaved(now.volume, async (next) => {
    clearTimeout(volumeTimer.current);
    await new Promise<void>((resolve) => {
      sendVolume.current = resolve;
      volumeTimer.current = setTimeout(resolve, volumeDelayMs);
    });
    await save({ volume: next });
  });
  // One note serves both controls; an error of the switch hides one of the volume.
  const error = on.error ?? volume.error;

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
      {error && <Note failed>{t('media.failed', { error: error.message })}</Note>}
    </div>
  );
}

/** The speakers of the house, each with a switch and a volume. */
function HouseSpeakers({ rooms }: { rooms: AudioOutput['rooms'] }) {
  const t = useTranslate();
  // Null differs from an empty or absent list: null shows the section with a note that the rooms
  // are down, the others show nothing.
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

/** Chooses where music plays, and moves what plays there. */
export function OutputChooser({ output, onClose }: { output: AudioOutput; onClose: () => void }) {
  const t = useTranslate();
  const player = usePlayer();
  const action = useAction();
  const { busy } = action;
  // The sheet's own copy, which shows a choice while it is on its way.
  const [chosen, setChosen] = useState(output);

  // A null target takes the override away. `chosen` in this closure is still the state before the
  // tap, so a failure puts exactly that back; the rejection is passed on so that `choose` stops
  // before the move.
  const save = async (target: string | null) => {
    setChosen({ ...chosen, next: target ?? 'default', overridden: target !== null });
    const answer = await setAudioTarget('music', target, shownServer('/music')).catch((failure) => {
      setChosen(chosen);
      return Promise.reject(failure);
    });
    // An answer without options keeps those already on show, or the list would become empty.
    const saved = { ...answer, options: answer.options.length ? answer.options : chosen.options };
    setChosen(saved);
    player.takeOutput(saved);
  };
  const tried = t('media.whereTitle');
  const choose = (target: string | null) =>
    action.run(
      'choose',
      async () => {
        // Read before the save, so that the move depends on whether something had a position at
        // the moment of the tap.
        const plays = positioned(player.state.get().data) !== undefined;
        player.forgetFailure();
        await save(target);
        if (plays) await player.attempt(() => player.send('move'), tried, 'media.moveFailed');
      },
      tried,
    );

  // An option is marked only under an override. Without one no option is marked, and the key back
  // to the default is hidden.
  return (
    <Sheet label={t('media.whereTitle')} testId="output-chooser" onClose={onClose}>
      <Options role="radiogroup" label={t('media.whereTitle')}>
        {chosen.options.map(({ name, label, why, available }) => (
          <Option
            key={name}
            radio
            label={label || name}
            hint={why || (available ? '' : t('thread.notAvailable'))}
            chosen={chosen.overridden && chosen.next === name}
            disabled={!available}
            waits={busy}
            onClick={() => choose(name)}
          />
        ))}
      </Options>
      <MoveNote />
      <ActionNote of={action} />
      <FailureNote />
      {chosen.overridden && (
        <Key look="quiet" waits={busy} onClick={() => choose(null)}>
          {t('media.backToDefault')}
        </Key>
      )}
      <p className="hint">{t('media.whereHint')}</p>
      <HouseSpeakers rooms={output.rooms} />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
