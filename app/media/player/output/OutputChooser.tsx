import { useEffect, useRef, useState } from 'react';
import { sendMusicAction } from '~/core/api/media/music';
import { type AudioOutput, setAudioTarget } from '~/core/api/speech/audioOutputs';
import { errorText } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { positioned } from '~/media/player/playback';
import { usePlayer } from '~/media/player/usePlayer';
import { Option, Options } from '~/media/ui/choices/Options';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { HouseSpeakers } from './HouseSpeakers';

/** Chooses where music plays, and moves what plays there. */
export function OutputChooser({ output, onClose }: { output: AudioOutput; onClose: () => void }) {
  const t = useTranslate();
  const player = usePlayer();
  const action = useAction();
  // The sheet's own copy: a poll that was sent before a choice must not undo its mark.
  const [chosen, setChosen] = useState(output);
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const save = async (target: string | null) => {
    setChosen({ ...chosen, next: target ?? 'default', overridden: target !== null });
    const answer = await setAudioTarget('music', target).catch((failure) => {
      setChosen(chosen);
      return Promise.reject(failure);
    });
    if (!isOpen.current) return;
    const saved = { ...answer, options: answer.options.length ? answer.options : chosen.options };
    setChosen(saved);
    player.takeOutput(saved);
  };
  const choose = async (target: string | null) => {
    const plays = positioned(player.state.get().data) !== undefined;
    const saved = await action.run('choose', () => save(target));
    if (!saved || !plays || !isOpen.current) return;
    await sendMusicAction('move').then(player.take, (failure) =>
      action.setError(t('media.moveFailed', { error: errorText(failure) })),
    );
  };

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
            disabled={!available || action.busy}
            onClick={() => choose(name)}
          />
        ))}
      </Options>
      {chosen.overridden && (
        <Key look="quiet" disabled={action.busy} onClick={() => choose(null)}>
          {t('media.backToDefault')}
        </Key>
      )}
      <p className="hint">{t('media.whereHint')}</p>
      <HouseSpeakers rooms={output.rooms} onError={action.setError} />
      <ActionNote of={action} />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
