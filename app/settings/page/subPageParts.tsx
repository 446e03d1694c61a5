import { Lock, type LucideIcon } from 'lucide-react';
import { type FormEvent, type KeyboardEvent, type ReactNode, type TextareaHTMLAttributes, useEffect } from 'react';
import { isComposing } from '~/composer/box/isComposing';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';

function ignoreComposingEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && isComposing(event)) event.preventDefault();
}

interface InlineFormProps {
  onSubmit: () => void;
  /** Without it, the back key leaves the page, which may ask first. */
  onCancel?: () => void;
  testId?: string;
  children: ReactNode;
}

/**
 * A form that opens inside a row. Enter in a one-line box submits it, unless it belongs to an input method. Escape and
 * the back key cancel it. Then the key that opened it has the focus again.
 */
export function InlineForm(props: InlineFormProps) {
  useBackClose(props.onCancel !== undefined, () => props.onCancel?.());
  const form = useFocusBack<HTMLFormElement>();
  // Unless one of its boxes has the focus. Not one of its keys: a second press of what opened it must do nothing.
  useEffect(() => {
    if (!form.current?.contains(document.activeElement)) form.current?.focus();
  }, [form]);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    props.onSubmit();
  };
  return (
    <form
      ref={form}
      tabIndex={-1}
      className="subpage-form"
      data-testid={props.testId}
      onSubmit={submit}
      onKeyDown={ignoreComposingEnter}
    >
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

/** A titled group of chips that wrap. */
export const Chips = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <fieldset className="subpage-chips" data-testid={testId}>
    <legend>{label}</legend>
    {children}
  </fieldset>
);

interface IconKeyProps {
  label: string;
  icon: LucideIcon;
  disabled?: boolean;
  waits?: boolean;
  onClick: () => void;
}

/** A key that shows only an icon, at the end of a row or of the page's bar. */
export const IconKey = ({ label, icon: Icon, ...rest }: IconKeyProps) => (
  <Key look="icon" aria-label={label} title={label} {...rest}>
    <Icon size="1em" aria-hidden />
  </Key>
);

/** A label in bold and its value; nothing without a value. */
export function Fact({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) {
  if (!children) return null;
  return (
    <p data-testid={testId}>
      <b>{label}</b> {children}
    </p>
  );
}

/** The lock after the name of a private persona. */
export const PrivateMark = ({ label }: { label: string }) => (
  <Lock className="private-mark" size="0.9em" role="img" aria-label={label} />
);
