/*
 * Shows how long playback goes on before it sleeps, and opens a sheet to set or end that time. The
 * `sleep` prop holds the seconds left as of its arrival, and `useSleepLeft` counts them down
 * against the page's clock, so the text moves between two answers. A choice goes through
 * `player.attempt` to `setPracticeSleep`, and the sheet closes once that succeeds.
 */
import { Moon } from 'lucide-react';
import { useState } from 'react';
import { type SleepTimer as SleepRecord, setPracticeSleep } from '~/core/api/media/practice';
import { formatPlayTime } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { classNames } from '~/lib/dom/classNames';
import { CaptionedKey } from '~/media/ui/CaptionedKey';
import { Option, Options } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { usePlayer, useTickClock } from './MusicPlayer';
import { FailureNote } from './PlayerFailure';

/** The seconds until the timer ends; undefined when none runs. */
function useSleepLeft({ timer, receivedAt }: SleepRecord): number | undefined {
  const time = useTickClock(timer !== undefined);
  // `left_s` was true at `receivedAt`, so the time since then is taken off: 600 s that arrived
  // 90,000 ms ago leave 510. The clock may still stand before `receivedAt`; the floor of 0 keeps
  // that from adding time.
  const left = (timer?.left_s ?? 0) - Math.max(0, time - receivedAt) / 1_000;
  // A timer that has run out reads like none at all, so the key goes dark even while `sleep` still
  // carries the old record.
  return left > 0 ? left : undefined;
}

interface SleepTimerProps {
  sleep: SleepRecord;
  /**
   * Draws a pill button instead of the captioned player key.
   */
  chip?: boolean;
}

/** The key and the sheet that stop playback after some minutes. */
export function SleepTimer({ sleep, chip }: SleepTimerProps) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const player = usePlayer();
  const action = useAction();
  const left = useSleepLeft(sleep);
  const runs = left !== undefined;
  const leftText = runs ? formatPlayTime(left * 1_000) : '';
  const label = runs ? t('media.sleepLeft', { left: leftText }) : t('media.sleep');
  // The running timer's own fade wins; a missing or zero one falls back to the general `fade_s`.
  // Rounded to whole minutes, 90 s shows as 2.
  const fadeMinutes = Math.round(((runs && sleep.timer?.fade_s) || sleep.fade_s) / 60);

  const close = () => setOpen(false);
  const choose = (minutes: number) =>
    action.run('sleep', () =>
      player.attempt(async () => {
        await setPracticeSleep(minutes);
        // Reached only when the request succeeded. After a failure the sheet stays open, where
        // `FailureNote` can give the reason.
        close();
      }, t('media.sleep')),
    );

  const key = { 'aria-pressed': runs, onClick: () => setOpen(true) };
  const moon = <Moon size="1.1em" fill={runs ? 'currentColor' : 'none'} aria-hidden />;
  return (
    <>
      {chip ? (
        <Button className={classNames('pill', runs && 'on')} aria-label={label} title={label} {...key}>
          {moon} {leftText || label}
        </Button>
      ) : (
        <CaptionedKey caption={t('media.capSleep')}>
          <PlayerKey className={classNames(runs && 'on')} label={label} {...key}>
            {moon}
            {runs && <small>{leftText}</small>}
          </PlayerKey>
        </CaptionedKey>
      )}
      {open && (
        <Sheet label={t('media.sleep')} title={label} onClose={close}>
          <Options role="radiogroup" label={t('media.sleep')}>
            {sleep.minutes.map((m) => (
              <Option
                key={m}
                radio
                label={t('media.practiceMinutes', { m })}
                waits={action.busy}
                onClick={() => choose(m)}
              />
            ))}
            <Option radio label={t('media.sleepOff')} chosen={!runs} waits={action.busy} onClick={() => choose(0)} />
          </Options>
          <p className="hint">{t('media.sleepHint', { m: fadeMinutes })}</p>
          <FailureNote />
          <KeyRow>
            <Key onClick={close}>{t('common.close')}</Key>
          </KeyRow>
        </Sheet>
      )}
    </>
  );
}
