/*
 * Lets the user pick the output for music, shows the pick at once and confirms it with the
 * server's answer. `choose` runs the whole sequence: `save` stores the target and hands the result
 * to the player, and then a "move" takes along what is loaded.
 */
import { useState } from 'react';
import { type AudioOutput, setAudioTarget } from '~/core/api/speech/audioOutputs';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { FailureNote } from '~/media/player/PlayerFailure';
import { positioned } from '~/media/player/playback';
import { usePlayer } from '~/media/player/usePlayer';
import { Option, Options } from '~/media/ui/choices/Options';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { HouseSpeakers } from './HouseSpeakers';

/** Chooses where music plays, and moves what plays there. */
export function OutputChooser({ output, onClose }: { output: AudioOutput; onClose: () => void }) {
  const t = useTranslate();
  const player = usePlayer();
  const { busy, run } = useAction();
  // The sheet's own copy, which shows a choice while it is on its way.
  const [chosen, setChosen] = useState(output);

  // `null` drops the user's own choice and returns to the default output.
  const save = async (target: string | null) => {
    setChosen({ ...chosen, next: target ?? 'default', overridden: target !== null });
    const answer = await setAudioTarget('music', target).catch((failure) => {
      // `chosen` is still the value from before the tap here, so this undoes the early display.
      // Rejecting again lets `player.attempt` see the failure.
      setChosen(chosen);
      return Promise.reject(failure);
    });
    // An answer without options keeps the known list; otherwise the sheet would lose its choices.
    const saved = { ...answer, options: answer.options.length ? answer.options : chosen.options };
    setChosen(saved);
    player.takeOutput(saved);
  };
  const choose = (target: string | null) =>
    run('choose', async () => {
      // Read before the save, whose wait leaves time for the state to change. A paused track
      // counts too, as only a known position is asked for.
      const plays = positioned(player.state.get().data) !== undefined;
      const saved = await player.attempt(() => save(target));
      // Moves only after a successful save. If the move fails, the new output stays chosen and the
      // error gets its own text.
      if (saved && plays) await player.send('move').catch((failure) => player.fail(failure, 'media.moveFailed'));
    });

  // An option is marked only while the choice is the user's own; under the default none is, and
  // the key to go back is hidden.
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
      {chosen.overridden && (
        <Key look="quiet" waits={busy} onClick={() => choose(null)}>
          {t('media.backToDefault')}
        </Key>
      )}
      <p className="hint">{t('media.whereHint')}</p>
      <HouseSpeakers rooms={output.rooms} />
      <FailureNote />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
