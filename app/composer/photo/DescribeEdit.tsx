/*
 * Lets the user type or dictate what should change in a picture and hands the trimmed words to
 * `onApply`. The words live only in this component's state. They survive a failed edit, so the
 * user can adjust them and try once more, and they go once `onApply` resolves to true.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { Key } from '~/shell/ui/Key';

/**
 * The input's own limit holds for typing only, not for a value set by code, so dictated words are
 * sliced to this length as well.
 */
const maxLength = 500;

interface DescribeEditProps {
  busy: boolean;
  canEdit: boolean;
  /** Resolves to whether the edit was made; the field is emptied then. */
  onApply: (description: string) => Promise<boolean>;
}

/** The form in which the user describes an edit in their own words. */
export function DescribeEdit({ busy, canEdit, onApply }: DescribeEditProps) {
  const t = useTranslate();
  const [text, setText] = useState('');
  const submit = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (await onApply(text.trim())) setText('');
  };
  const label = t('photoEdit.describe');
  return (
    <form className="photo-edit-describe" onSubmit={submit}>
      <input
        className="input"
        value={text}
        maxLength={maxLength}
        placeholder={label}
        aria-label={label}
        enterKeyHint="go"
        readOnly={busy}
        onChange={(event) => setText(event.target.value)}
      />
      <DictateButton
        keepMarks
        prompt={label}
        onHeard={(words) => setText((typed) => appendWords(typed, words).slice(0, maxLength))}
      />
      <Key type="submit" disabled={!canEdit || !text.trim()} waits={busy}>
        {t('photoEdit.apply')}
      </Key>
    </form>
  );
}
