/*
 * Edits a range of years in two number boxes and hands it back as one span text. The span is split
 * into the boxes on opening and edits stay local until the form is submitted; the key for any year
 * skips the boxes and hands over an empty span. Both ways end in apply, which closes the sheet.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Sheet } from '~/shell/overlay/Sheet';
import { Field } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { buildSpan, firstYear, readSpan, type YearBoxes } from './years';

interface WatchYearsSheetProps {
  span: string;
  lastYear: number;
  /** An empty span stands for any year. */
  onApply: (span: string) => void;
  onClose: () => void;
}

/** Chooses a range of years for a discover list. */
export function WatchYearsSheet({ span, lastYear, onApply, onClose }: WatchYearsSheetProps) {
  const t = useTranslate();
  // The function runs only on the first render, so a new span from the caller doesn't overwrite
  // what is being typed.
  const [boxes, setBoxes] = useState(() => readSpan(span, lastYear));
  const apply = (chosen: string) => {
    onApply(chosen);
    onClose();
  };
  const submit = (event: FormEvent) => {
    // Without this the browser would send the form itself and reload the page.
    event.preventDefault();
    apply(buildSpan(boxes, lastYear));
  };
  // The boxes hold the raw text, so an empty or half-typed year can stand until buildSpan reads
  // it.
  const box = (end: keyof YearBoxes, label: string) => (
    <Field
      label={label}
      type="number"
      inputMode="numeric"
      min={firstYear}
      max={lastYear}
      step={1}
      value={boxes[end]}
      data-testid={`watch-year-${end}`}
      onChange={(event) => setBoxes({ ...boxes, [end]: event.target.value })}
    />
  );
  return (
    <Sheet label={t('media.watchYearRangeTitle')} className="watch-years" testId="watch-years" onClose={onClose}>
      {/* A year out of range is brought into it, not refused. */}
      <form noValidate onSubmit={submit}>
        {box('from', t('media.watchYearFrom'))}
        {box('to', t('media.watchYearTo'))}
        <p className="hint">{t('media.watchYearRangeHint')}</p>
        <KeyRow>
          <Key onClick={() => apply('')}>{t('media.watchYearAny')}</Key>
          <Key look="primary" type="submit" data-testid="watch-years-apply">
            {t('media.watchYearApply')}
          </Key>
        </KeyRow>
      </form>
    </Sheet>
  );
}
