/*
 * Lets a date and an optional time be picked for one heading, then hands both to `onSave` as
 * strings. The pills and the date field write the same `date` state, so a pill lights up whenever
 * its day is the chosen one, however it was chosen. Props only seed that state on mounting; later
 * changes to `present` do not overwrite what was picked. Removing the date skips the form and
 * calls `onSave` with two empty strings.
 */
import { type ReactNode, useId, useState } from 'react';
import { formatCalendarDay } from '~/i18n/formatCalendarDay';
import { useTranslate } from '~/i18n/runtime';
import { useToday } from '~/lib/clock';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';
import { Pill } from '~/shell/ui/Pill';
import { dateChoices } from './dateChoices';
import type { PlanningStamp } from './orgText';
import type { DateKind } from './useHeadingChanges';

const labels = {
  scheduled: { name: 'org.scheduledDate', change: 'org.scheduledChange', pick: 'org.scheduledPick' },
  deadline: { name: 'org.deadlineDate', change: 'org.deadlineChange', pick: 'org.deadlinePick' },
} as const;

const capitalised = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

interface DateSheetProps {
  kind: DateKind;
  /** The date that the heading has. */
  present: PlanningStamp | undefined;
  busy: boolean;
  /** Why it was refused. */
  outcome: ReactNode;
  /** An empty date removes it. */
  onSave: (date: string, time: string) => void;
  onClose: () => void;
}

/** Asks when a heading is scheduled or due. */
export function DateSheet({ kind, present, busy, outcome, onSave, onClose }: DateSheetProps) {
  const t = useTranslate();
  const form = useId();
  // Noon without a zone is read as local time. A bare date would be read as UTC, and west of
  // Greenwich that is still the day before.
  const days = dateChoices(new Date(`${useToday()}T12:00`));
  const [date, setDate] = useState(present?.date ?? days.tomorrow);
  const [time, setTime] = useState(present?.time ?? '');
  const { name, change, pick } = labels[kind];
  // Two pills can share a day: on a Friday, tomorrow is also Saturday, and both light up. So the
  // label is the key in the list, not the day.
  const choices = [
    [t('org.today'), days.today],
    [t('org.tomorrow'), days.tomorrow],
    [capitalised(formatCalendarDay(days.saturday, { weekday: 'long' }) ?? ''), days.saturday],
    [t('org.nextWeek'), days.nextWeek],
  ] as const;
  // These are handed to the sheet apart from the form, so the submit key reaches it through the
  // `form` id.
  const keys = (
    <>
      {present && (
        <Key look="danger" waits={busy} onClick={() => onSave('', '')}>
          {t('org.removeDate')}
        </Key>
      )}
      <Key look="primary" type="submit" form={form} disabled={!date} busy={busy}>
        {t('common.save')}
      </Key>
    </>
  );
  return (
    <ChoiceSheet label={t(name)} heading={t(present ? change : pick)} keys={keys} onClose={onClose}>
      <Form id={form} className="note-date" busy={busy} onSubmit={() => date && onSave(date, time)}>
        <div className="pills">
          {choices.map(([label, day]) => (
            <Pill key={label} on={day === date} onClick={() => setDate(day)}>
              {label}
            </Pill>
          ))}
        </div>
        <Field label={t('org.date')} type="date" value={date} onChange={({ target }) => setDate(target.value)} />
        <Field
          label={t('org.timeOptional')}
          type="time"
          value={time}
          onChange={({ target }) => setTime(target.value)}
        />
        <Key disabled={!time} onClick={() => setTime('')}>
          {t('org.noTime')}
        </Key>
      </Form>
      {outcome}
    </ChoiceSheet>
  );
}
