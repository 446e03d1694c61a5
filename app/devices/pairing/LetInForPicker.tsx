import { useTranslate } from '~/i18n/runtime';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { type ExpiryChoice, expiryOptions } from './expiry';

interface LetInForPickerProps {
  value: ExpiryChoice;
  onChange: (choice: ExpiryChoice) => void;
  disabled?: boolean;
}

/** How long a new device keeps working. */
export function LetInForPicker(props: LetInForPickerProps) {
  const t = useTranslate();
  return <SelectRow label={t('devices.letInFor')} options={expiryOptions(t, 'devices.forAlways')} {...props} />;
}
