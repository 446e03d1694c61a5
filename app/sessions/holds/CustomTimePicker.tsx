/*
 * Shows two rows for choosing a custom end time, one by count and unit and one by date and time,
 * and hands the choice to `onPick` in seconds. Each row keeps its own input in local state, so a
 * change in one leaves the other alone. The result is not stored: both rows work it out from `now`
 * on each render, so the end time they show moves along when the parent passes a later `now`.
 */
import { useState } from 'react';
import { formatHoldTime } from '~/core/sessions/holds/holdLabels';
import {
  addSnooze,
  maxHoldAheadMs,
  type SnoozeUnit,
  snoozeSteps,
  snoozeUnits,
  toDateTimeInput,
} from '~/core/sessions/holds/snooze';
import { formatNumber, type TextKey, useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Select } from '~/shell/ui/rows/Select';
import { checkDateTime, nearestStep } from './customTime';
import './holds.css';

/**
 * Three hours in ms, which is how far ahead the date row starts: opened at 12:00, it proposes
 * 15:00.
 */
const firstAheadMs = 3 * 3_600_000;

/**
 * `satisfies` makes the compiler reject this table if a `SnoozeUnit` has no label.
 */
const unitLabels = {
  minutes: 'thread.quietUnitMinutes',
  hours: 'thread.quietUnitHours',
  days: 'thread.quietUnitDays',
  weeks: 'thread.quietUnitWeeks',
} as const satisfies Record<SnoozeUnit, TextKey>;

interface CustomTimePickerProps {
  /** The time of the thread's server, in ms. */
  now: number;
  forLabel: TextKey;
  atLabel: TextKey;
  /** The label of both rows' keys. */
  go: TextKey;
  /** Says when it ends, with a {time} placeholder. */
  endText: TextKey;
  onPick: (seconds: number) => void;
}

function DurationRow({ forLabel, go, endText, now, onPick }: CustomTimePickerProps) {
  const t = useTranslate();
  const [unit, setUnit] = useState<SnoozeUnit>('hours');
  const [count, setCount] = useState(2);
  const changeUnit = (value: string) => {
    // The select gives back a plain string. Looking it up in `snoozeUnits` turns it into a
    // `SnoozeUnit` again, and an unknown value keeps the present unit.
    const next = snoozeUnits.find((one) => one === value) ?? unit;
    setUnit(next);
    // Each unit has its own steps, so the old count may not be among the new options: 45 minutes
    // turns into 12 hours. `next` is passed because `unit` keeps its old value until the next
    // render.
    setCount(nearestStep(count, next));
  };
  return (
    <fieldset className="custom-time">
      <legend>{t(forLabel)}</legend>
      <Select
        aria-label={t('thread.quietCount')}
        value={count}
        onChange={({ target }) => setCount(Number(target.value))}
      >
        {snoozeSteps[unit].map((step) => (
          <option key={step} value={step}>
            {formatNumber(step)}
          </option>
        ))}
      </Select>
      <Select aria-label={t('thread.quietUnit')} value={unit} onChange={({ target }) => changeUnit(target.value)}>
        {snoozeUnits.map((one) => (
          <option key={one} value={one}>
            {t(unitLabels[one], { count })}
          </option>
        ))}
      </Select>
      <Key onClick={() => onPick(addSnooze(count, unit, now))}>{t(go)}</Key>
      <p className="hint" aria-live="polite">
        {t(endText, { time: formatHoldTime(addSnooze(count, unit, now)) })}
      </p>
    </fieldset>
  );
}

/**
 * The part before the T, which is the form that a date input takes for `min` and `max`.
 */
const dateOf = (ms: number) => toDateTimeInput(ms).split('T')[0];

function DateTimeRow({ atLabel, go, endText, now, onPick }: CustomTimePickerProps) {
  const t = useTranslate();
  // The function runs on the first render only, so a later `now` does not overwrite what was
  // typed.
  const [text, setText] = useState(() => toDateTimeInput(now + firstAheadMs));
  // One text holds both inputs, and each input replaces its own half. A cleared time leaves
  // `2030-03-01T`, which `checkDateTime` reports as `thread.quietAtNone`.
  const [date = '', time = ''] = text.split('T');
  // `min` and `max` limit whole days only, so the exact time is checked here. It is checked on
  // every render, so a time that passes while the sheet is open disables the key.
  const checked = checkDateTime(text, now);
  return (
    <fieldset className="custom-time">
      <legend>{t(atLabel)}</legend>
      <input
        className="input"
        type="date"
        aria-label={t('thread.quietAtDate')}
        min={dateOf(now)}
        max={dateOf(now + maxHoldAheadMs)}
        value={date}
        onChange={(event) => setText(`${event.target.value}T${time}`)}
      />
      <input
        className="input"
        type="time"
        aria-label={t('thread.quietAtTime')}
        value={time}
        onChange={(event) => setText(`${date}T${event.target.value}`)}
      />
      <Key disabled={'problem' in checked} onClick={() => 'at' in checked && onPick(checked.at)}>
        {t(go)}
      </Key>
      <p className={'problem' in checked ? 'hint bad' : 'hint'} aria-live="polite">
        {'problem' in checked ? t(checked.problem) : t(endText, { time: formatHoldTime(checked.at) })}
      </p>
    </fieldset>
  );
}

/** Picks a time as a duration from now, or as a date and time. */
export const CustomTimePicker = (props: CustomTimePickerProps) => (
  <>
    <DurationRow {...props} />
    <DateTimeRow {...props} />
  </>
);
