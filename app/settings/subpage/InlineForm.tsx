import type { FormEvent, KeyboardEvent, ReactNode, TextareaHTMLAttributes } from 'react';
import { isComposing } from '~/composer/box/isComposing';

function ignoreComposingEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && isComposing(event)) event.preventDefault();
}

/** A form that opens inside a row. Enter in a one-line box submits it, unless it belongs to an input method. */
export function InlineForm(props: { onSubmit: () => void; testId?: string; children: ReactNode }) {
  const submit = (event: FormEvent) => {
    event.preventDefault();
    props.onSubmit();
  };
  return (
    <form className="subpage-form" data-testid={props.testId} onSubmit={submit} onKeyDown={ignoreComposingEnter}>
      {props.children}
    </form>
  );
}

interface TextAreaFieldProps extends TextareaHTMLAttributes<HTMLTextAreaElement> {
  label: string;
  hint: string;
}

/** As `Field`, for several lines. */
export const TextAreaField = ({ label, hint, ...rest }: TextAreaFieldProps) => (
  <label className="field">
    <span>{label}</span>
    <textarea className="input" {...rest} />
    <small className="hint">{hint}</small>
  </label>
);
