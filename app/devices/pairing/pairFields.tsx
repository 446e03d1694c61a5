import { useState } from 'react';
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

interface FindCodeFormProps {
  busy: boolean;
  /** Resolves to whether a device was found, which empties the box. */
  onFind: (code: string) => Promise<boolean>;
}

/** A box for the code that a new device shows. */
export function FindCodeForm({ busy, onFind }: FindCodeFormProps) {
  const t = useTranslate();
  const [code, setCode] = useState('');
  const submit = async () => {
    if (code && (await onFind(code))) setCode('');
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
        onChange={(event) => setCode(formatPairCode(event.target.value))}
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
