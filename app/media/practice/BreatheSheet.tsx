/*
 * Lets the user pick a breathing pattern and a length, then asks the server to start the exercise.
 * Both choices live in local state, and one action runs the request and keeps the controls waiting
 * meanwhile. After the answer the player is refreshed first, then `onStarted` gets a title to
 * show. The sheet doesn't close itself on success; that is left to whoever handles `onStarted`.
 */
import { useState } from 'react';
import { type BreatheOptions, startBreathing } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useMediaRefresh } from '~/media/player/MusicPlayer';
import { Option, Options, RadioPills } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';

const usualMinutes = 5;

interface BreatheSheetProps {
  options: BreatheOptions;
  onStarted: (title: string) => void;
  onClose: () => void;
}

/** Has the server play a timed breathing exercise. */
export function BreatheSheet({ options, onStarted, onClose }: BreatheSheetProps) {
  const t = useTranslate();
  // Because of `||`, an empty id falls through as well. Without any pattern this ends as '', which
  // disables the start key.
  const [pattern, setPattern] = useState(options.default?.pattern || options.patterns[0]?.id || '');
  // A length of 0 counts as none. With no default and an empty list it stays at 5, and no pills
  // are shown.
  const [minutes, setMinutes] = useState(options.default?.minutes || options.minutes[0] || usualMinutes);
  const refreshPlayer = useMediaRefresh();
  const action = useAction({ quiet: true });
  const start = () =>
    action.run('start', async () => {
      // If this rejects, neither line below runs, so the sheet stays open with its choices kept.
      const { title } = await startBreathing(pattern, minutes);
      refreshPlayer();
      onStarted(title || options.patterns.find(({ id }) => id === pattern)?.label || '');
    });

  // A hint leaves out the phases of 0 seconds, so [4, 7, 8, 0] reads 4–7–8.
  return (
    <Sheet label={t('media.breatheTitle')} onClose={onClose}>
      <Options role="radiogroup" label={t('media.breathePattern')}>
        {options.patterns.map(({ id, label, seconds }) => (
          <Option
            key={id}
            radio
            label={label || id}
            hint={seconds.filter((phase) => phase > 0).join('–')}
            chosen={id === pattern}
            waits={action.busy}
            onClick={() => setPattern(id)}
          />
        ))}
      </Options>
      {options.minutes.length > 0 && (
        <RadioPills
          label={t('media.breatheLength')}
          value={minutes}
          choices={options.minutes.map((m) => ({ value: m, label: t('media.practiceMinutes', { m }) }))}
          busy={action.busy}
          onChoose={setMinutes}
        />
      )}
      <ActionNote of={action} />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('common.cancel')}</Key>
        <Key look="primary" busy={action.busy} disabled={!pattern} onClick={start}>
          {t(action.busy ? 'media.breatheStarting' : 'media.breatheStart')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
