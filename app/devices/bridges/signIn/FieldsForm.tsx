import { type FormEvent, type ReactNode, useId, useState } from 'react';
import type { LoginField } from '~/core/api/people/bridges';
import { fieldInputAttrs } from '~/devices/bridges/loginFields';
import { defaultCallingCode } from '~/devices/bridges/phoneNumbers';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { verbatimInput } from '~/shell/ui/Field';
import { Note } from '~/shell/ui/Note';
import { Select } from '~/shell/ui/rows/Select';
import { readField, startingText } from './fieldValues';
import './signIn.css';

/** A field as a bridge describes it; `numeric` asks for a keyboard of digits. */
type FormField = LoginField & { numeric?: boolean };

interface FieldInputProps {
  field: FormField;
  text: string;
  error?: TextKey;
  autoFocus: boolean;
  onChange: (text: string) => void;
}

function FieldInput({ field, text, error, autoFocus, onChange }: FieldInputProps) {
  const t = useTranslate();
  const id = useId();
  const { type, options, description } = field;
  const shared = {
    id,
    value: text,
    autoFocus,
    'aria-invalid': error !== undefined,
    'aria-describedby': `${id}-notes`,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  return (
    <div className="field">
      <label htmlFor={id}>{field.name || field.id}</label>
      {type === 'select' && options.length > 0 ? (
        <Select {...shared}>
          {options.map((option) => (
            <option key={option} value={option}>
              {option}
            </option>
          ))}
        </Select>
      ) : (
        <input
          {...verbatimInput}
          {...fieldInputAttrs(field)}
          {...(field.numeric && { inputMode: 'numeric' })}
          {...shared}
          className="input"
        />
      )}
      <div id={`${id}-notes`} className="hint">
        {description && <p>{description}</p>}
        {type === 'phone_number' && <p>{t('bridges.phoneHint', { code: `+${defaultCallingCode()}` })}</p>}
        {error && <Note failed>{t(error)}</Note>}
      </div>
    </div>
  );
}

interface FieldsFormProps {
  fields: FormField[];
  autoFocus: boolean;
  /** Called with the values by field id, once all are valid. */
  onSubmit: (values: Record<string, string>) => void;
  /** The keys below the fields. */
  children: ReactNode;
}

/** The fields that a bridge asks for, checked before they are sent. */
export function FieldsForm({ fields, autoFocus, onSubmit, children }: FieldsFormProps) {
  const [typed, setTyped] = useState(new Map<string, string>());
  const [errors, setErrors] = useState(new Map<string, TextKey | undefined>());
  const textOf = (field: FormField) => typed.get(field.id) ?? startingText(field);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    const read = fields.map((field) => ({ id: field.id, ...readField(field, textOf(field)) }));
    setErrors(new Map(read.map(({ id, error }) => [id, error])));
    if (read.every(({ error }) => !error)) onSubmit(Object.fromEntries(read.map(({ id, value }) => [id, value])));
  };

  return (
    <form className="bridge-form" noValidate onSubmit={submit}>
      {fields.map((field, index) => (
        <FieldInput
          key={field.id}
          field={field}
          text={textOf(field)}
          error={errors.get(field.id)}
          autoFocus={autoFocus && index === 0}
          onChange={(text) => setTyped((all) => new Map(all).set(field.id, text))}
        />
      ))}
      {children}
    </form>
  );
}
