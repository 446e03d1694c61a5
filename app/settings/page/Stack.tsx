import type { FormEvent, ReactNode } from 'react';
import { revealOpened } from '~/lib/dom/layout';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Note } from '~/shell/ui/Note';

interface StackProps {
  title?: string;
  /** Makes it a form, so that Enter in a field submits. */
  onSubmit?: () => void;
  children: ReactNode;
}

/** A row of a section that holds free content: lines, fields and keys, one below the other. */
export function Stack({ title, onSubmit, children }: StackProps) {
  const Tag = onSubmit ? 'form' : 'div';
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSubmit?.();
  };
  return (
    <Tag className="ui-row settings-stack" onSubmit={onSubmit && submit}>
      {title && <h3>{title}</h3>}
      {children}
    </Tag>
  );
}

/** Keys side by side, which wrap when they must. */
export const Keys = ({ children }: { children: ReactNode }) => <div className="settings-keys">{children}</div>;

/** Why something failed, if it did. It comes into view by itself. */
export const ErrorLine = ({ text }: { text: string | undefined }) =>
  text && (
    <div ref={revealOpened}>
      <Note failed>{text}</Note>
    </div>
  );

interface AddressFieldProps {
  label: string;
  placeholder: string;
  value: string;
  waits?: boolean;
  onChange: (text: string) => void;
}

/** A box for a web address, which the keyboard leaves as it is typed. */
export const AddressField = ({ onChange, ...field }: AddressFieldProps) => (
  <Field {...field} inputMode="url" {...verbatimInput} onChange={(event) => onChange(event.target.value)} />
);
