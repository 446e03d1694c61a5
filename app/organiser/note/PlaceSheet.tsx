/*
 * Offers the places to which a heading can move and, for those that need one, asks for a date too.
 * The chosen name and the date are the only state; the place, whether it needs a date and whether
 * the form is ready are worked out from them on each render. The submit key is tied to the form by
 * its id and names the chosen place.
 */
import { type ReactNode, useId, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import type { OrgConfig } from './orgConfig';

interface PlaceSheetProps {
  places: OrgConfig['refileTargets'];
  busy: boolean;
  /** Why it was refused. */
  outcome: ReactNode;
  /** The date is given for a place that needs one. */
  onMove: (to: OrgConfig['refileTargets'][number], date?: string) => void;
  onClose: () => void;
}

/** Asks to which file a heading moves. */
export function PlaceSheet({ places, busy, outcome, onMove, onClose }: PlaceSheetProps) {
  const t = useTranslate();
  const form = useId();
  const [name, setName] = useState<string>();
  // Kept when another place is chosen, but `onMove` gets it only if the place needs a date.
  const [date, setDate] = useState('');
  const place = places.find((one) => one.name === name);
  const needsDate = place?.needs_date;
  // Falsy until a place is chosen. One that needs no date is then ready at once; one that does
  // waits until the date is filled in.
  const isReady = place && (date || !needsDate);
  const options = places.map(({ name, label, needs_date }) => ({
    value: name,
    label: needs_date ? label + t('thread.onADate') : label,
  }));
  const keys = (
    <Key look="primary" type="submit" form={form} disabled={!isReady} busy={busy}>
      {place ? t('thread.moveToPlace', { place: place.label }) : t('thread.moveTo')}
    </Key>
  );
  return (
    <ChoiceSheet label={t('thread.moveTo')} keys={keys} onClose={onClose}>
      <Form id={form} busy={busy} onSubmit={() => isReady && onMove(place, needsDate ? date : undefined)}>
        <ChoiceList label={t('thread.moveTo')} hideLabel value={name} options={options} onChange={setName} />
        {needsDate && (
          <Field
            label={t('thread.bringBackOn')}
            type="date"
            value={date}
            onChange={({ target }) => setDate(target.value)}
          />
        )}
      </Form>
      {outcome}
    </ChoiceSheet>
  );
}
