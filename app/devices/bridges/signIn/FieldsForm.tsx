/*
 * Draws the fields that a bridge asks for, checks them and hands over their values, both for the
 * steps of a sign-in and for a bridge's setup keys. FieldsForm owns the typed texts and the
 * errors, FieldInput draws one field from them, and BridgeSetupForm wraps the form with saving and
 * folding. On submit the texts go through readField, and only a set without errors reaches the
 * caller. LinkedText and StepInstructions turn a bridge's plain text into text with links.
 */
import { type ReactNode, useId, useState } from 'react';
import { type Bridge, type LoginField, setupBridge } from '~/core/api/people/bridges';
import { isWebAddress } from '~/core/native/webAddress';
import { parseUrl } from '~/core/servers/serverBase';
import { TextWithLinks, WebLink } from '~/devices/WebLink';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Input, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Select } from '~/shell/ui/rows/Select';
import { fieldInputAttrs, readField, splitLinks, startingText } from './loginFields';
import { defaultCallingCode, dropsZero } from './phoneNumbers';
import './signIn.css';

/** A text from a bridge, with its web addresses as links. */
export const LinkedText = ({ text }: { text: string }) => <TextWithLinks parts={splitLinks(text)} />;

/** A bridge's instructions as a paragraph; nothing if it gave none. */
export const StepInstructions = ({ text }: { text: string }) =>
  text && (
    <p className="bridge-instructions">
      <LinkedText text={text} />
    </p>
  );

/** A field as a bridge describes it; `numeric` asks for a keyboard of digits. */
type FormField = LoginField & { numeric?: boolean };

/**
 * The input is controlled: text comes from the form and each change goes back through onChange.
 * The error is a text key, translated only when drawn.
 */
interface FieldInputProps {
  field: FormField;
  text: string;
  error?: TextKey;
  autoFocus: boolean;
  onChange: (text: string) => void;
}

function FieldInput({ field, text, error, autoFocus, onChange }: FieldInputProps) {
  const t = useTranslate();
  const code = defaultCallingCode();
  const id = useId();
  const { type, options, description } = field;
  // Common to the select and the input. In the input it is spread last, so the id, value and
  // change handler here win over anything the field's own attributes set. The notes element below
  // takes its id from the same useId, which ties hints and errors to the input for screen readers.
  const shared = {
    id,
    value: text,
    autoFocus,
    'aria-invalid': error !== undefined,
    'aria-describedby': `${id}-notes`,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  // A select without options would leave nothing to pick, so such a field becomes a text input.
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
        <Input
          {...verbatimInput}
          {...fieldInputAttrs(field)}
          {...(field.numeric && { inputMode: 'numeric' })}
          {...shared}
        />
      )}
      <div id={`${id}-notes`} className="hint">
        {description && <p>{description}</p>}
        {type === 'phone_number' && dropsZero(code) && <p>{t('bridges.phoneHint', { code: `+${code}` })}</p>}
        {error && <Note failed>{t(error)}</Note>}
      </div>
    </div>
  );
}

/**
 * The caller brings its own submit key as a child and sets busy while its request runs.
 */
interface FieldsFormProps {
  fields: FormField[];
  autoFocus: boolean;
  busy: boolean;
  /** Called with the values by field id, once all are valid. */
  onSubmit: (values: Record<string, string>) => void;
  /** The keys below the fields. */
  children: ReactNode;
}

/** The fields that a bridge asks for, checked before they are sent. */
export function FieldsForm({ fields, autoFocus, busy, onSubmit, children }: FieldsFormProps) {
  // Holds only the fields that were edited; the others show their starting text.
  const [typed, setTyped] = useState(new Map<string, string>());
  // Replaced as a whole on each submit and left alone while typing, so a message stays until the
  // next try.
  const [errors, setErrors] = useState(new Map<string, TextKey | undefined>());
  // Uses ?? and not ||, so a field that the user has emptied stays empty and does not jump back to
  // its starting text.
  const textOf = (field: FormField) => typed.get(field.id) ?? startingText(field);

  // Reads every field before deciding, so all errors appear at once. With a good code and a bad
  // phone number, the phone number gets its message, onSubmit is not called and both texts stay.
  const submit = () => {
    // Reads through textOf, so an untouched field is sent with its starting text and not left out.
    const read = fields.map((field) => ({ id: field.id, ...readField(field, textOf(field)) }));
    setErrors(new Map(read.map(({ id, error }) => [id, error])));
    if (read.every(({ error }) => !error)) onSubmit(Object.fromEntries(read.map(({ id, value }) => [id, value])));
  };

  // noValidate turns off the browser's own checks, which would stop the submit before readField
  // could give its translated messages.
  return (
    <Form className="bridge-form" noValidate busy={busy} onSubmit={submit}>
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
    </Form>
  );
}

interface BridgeSetupFormProps {
  bridgeId: string;
  /** The server that runs the bridge. */
  server: string;
  setup: NonNullable<Bridge['setup']>;
  /** Called with the bridge as it stands after saving. */
  onDone: (bridge: Bridge) => void;
}

/**
 * Defaults for what a setup field may lack. FieldInput reads options.length for a select, so the
 * list has to exist.
 */
const plainField = { type: '', description: '', default_value: '', options: [] };

/** The keys that a bridge needs before it can run. Once it has them, the form folds into "Change keys". */
export function BridgeSetupForm({ bridgeId, server, setup, onDone }: BridgeSetupFormProps) {
  // Two things open the form: the server saying that keys are needed, and the user's wish to
  // change them. Only the second can be cancelled, and only then does the first field take the
  // focus.
  const t = useTranslate();
  const action = useAction();
  const [changing, setChanging] = useState(false);
  // Each save starts a new, empty form.
  const [saves, setSaves] = useState(0);
  const { needed, url } = setup;

  const save = (values: Record<string, string>) =>
    action.run('save', async () => {
      // If this rejects, the lines after it do not run, so the form stays open with its texts, and
      // ActionNote below is given the action to report on.
      const { bridge } = await setupBridge(bridgeId, values, server);
      setSaves(saves + 1);
      setChanging(false);
      // The answer may come without a bridge; the form then folds, but the parent is not called.
      if (bridge) onDone(bridge);
    });

  if (!needed && !changing) {
    return (
      <KeyRow>
        <Key onClick={() => setChanging(true)}>{t('bridges.changeKeys')}</Key>
      </KeyRow>
    );
  }
  // The bridge's own values override the defaults. Looking at how the pattern starts affects only
  // the keyboard offered, not what is accepted.
  const fields = setup.fields.map((field) => ({ ...plainField, ...field, numeric: field.pattern.startsWith('[0-9]') }));
  return (
    <div className="bridge-form">
      <StepInstructions text={setup.instructions} />
      {isWebAddress(url) && (
        <WebLink url={url} className="key">
          {t('bridges.setUpOpen', { host: parseUrl(url)?.host ?? url })}
        </WebLink>
      )}
      <FieldsForm key={saves} fields={fields} autoFocus={changing} busy={action.busy} onSubmit={save}>
        <ActionNote of={action} />
        <KeyRow>
          {!needed && <Key onClick={() => setChanging(false)}>{t('common.cancel')}</Key>}
          <Key type="submit" look="primary" busy={action.busy}>
            {t(action.busy ? 'bridges.setUpBusy' : 'bridges.setUpSave')}
          </Key>
        </KeyRow>
      </FieldsForm>
    </div>
  );
}
