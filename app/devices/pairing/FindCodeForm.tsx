/*
 * Keeps the text of a code while it is typed and hands it to `onFind` on submit. The search and
 * the `busy` flag belong to the caller.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { formatPairCode } from './pairCodes';
import './pairing.css';

interface FindCodeFormProps {
  busy: boolean;
  /** Resolves to whether a device was found, which empties the box. */
  onFind: (code: string) => Promise<boolean>;
}

/** A box for the code that a new device shows. */
export function FindCodeForm({ busy, onFind }: FindCodeFormProps) {
  const t = useTranslate();
  const [code, setCode] = useState('');
  const submit = async (event: FormEvent) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // The box empties only after `onFind` resolves to true, so a code that found nothing stays
    // there to be corrected.
    if (code && (await onFind(code))) setCode('');
  };
  return (
    <form className="find-code" onSubmit={submit}>
      <Field
        {...verbatimInput}
        label={t('pairAsk.typeCode')}
        placeholder="K7Q-2MX"
        autoCapitalize="characters"
        maxLength={20}
        value={code}
        onChange={(event) => setCode(formatPairCode(event.target.value))}
      />
      <BusyKey type="submit" busy={busy} disabled={!code}>
        {t('pairAsk.find')}
      </BusyKey>
    </form>
  );
}
