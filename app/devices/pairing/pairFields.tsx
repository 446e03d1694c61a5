import { type ChangeEvent, useState } from 'react';
import { useFeatures } from '~/core/net/features/featureHooks';
import { refreshFeaturesOf } from '~/core/net/features/features';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { type ExpiryChoice, expiryOptions } from './expiry';
import { formatPairCode } from './pairCodes';
import './pairing.css';

/** Formats the code in a box. The caret stays between the same letters. */
function formatBox(box: HTMLInputElement, inputType?: string): string {
  const { value, selectionStart } = box;
  const code = formatPairCode(value);
  if (code === value) return code;
  let caret = formatPairCode(value.slice(0, selectionStart ?? undefined)).length;
  // A deleted hyphen is back at once. Delete has to pass it, as Backspace does, to reach the next letter.
  if (inputType === 'deleteContentForward' && code[caret] === '-') caret += 1;
  box.value = code;
  box.setSelectionRange(caret, caret);
  return code;
}

interface FindCodeFormProps {
  busy: boolean;
  /** Resolves to whether a device was found, which empties the box. */
  onFind: (code: string) => Promise<boolean>;
}

/** A box for the code that a new device shows. */
export function FindCodeForm({ busy, onFind }: FindCodeFormProps) {
  const t = useTranslate();
  const [code, setCode] = useState('');
  const type = ({ target: box, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    const { isComposing = false, inputType } = nativeEvent instanceof InputEvent ? nativeEvent : {};
    // An input method would repeat the letters of its word if they changed meanwhile.
    setCode(isComposing ? box.value : formatBox(box, inputType));
  };
  const submit = async () => {
    const typed = formatPairCode(code);
    if (typed && (await onFind(typed))) setCode('');
  };
  return (
    <Form className="find-code" busy={busy} onSubmit={submit}>
      <Field
        {...verbatimInput}
        label={t('pairAsk.typeCode')}
        placeholder="K7Q-2MX"
        autoCapitalize="characters"
        maxLength={20}
        value={code}
        onChange={type}
        onCompositionEnd={({ currentTarget: box }) => setCode(formatBox(box))}
      />
      <BusyKey type="submit" busy={busy} disabled={!code}>
        {t('pairAsk.find')}
      </BusyKey>
    </Form>
  );
}

interface LetInForPickerProps {
  value: ExpiryChoice;
  onChange: (choice: ExpiryChoice) => void;
  busy?: boolean;
}

/** How long a new device keeps working. */
export function LetInForPicker(props: LetInForPickerProps) {
  const t = useTranslate();
  return <SelectRow label={t('devices.letInFor')} options={expiryOptions(t, 'devices.forAlways')} {...props} />;
}

/** Whether a server can limit how long a device keeps working: undefined until it has said so, or failed to answer. */
export function useDeviceLimits(server: string): boolean | undefined {
  const { loading } = useLoad(server, () => refreshFeaturesOf(server));
  const features = useFeatures(server);
  return features === undefined && loading ? undefined : features?.device_limits === true;
}
