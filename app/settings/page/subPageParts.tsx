import { Lock, type LucideIcon } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect } from 'react';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { useBackClose } from '~/shell/overlay/backStack';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';

/** The key handler of a form: Enter that ends a word of an input method doesn't submit it. */
export function ignoreComposingEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && isTakenByInputMethod(event)) event.preventDefault();
}

interface InlineFormProps {
  busy: boolean;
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
  return (
    <Form
      ref={form}
      tabIndex={-1}
      className="subpage-form"
      data-testid={props.testId}
      busy={props.busy}
      onSubmit={props.onSubmit}
      onKeyDown={ignoreComposingEnter}
    >
      {props.children}
    </Form>
  );
}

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
