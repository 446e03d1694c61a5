import { useServerFeatures } from '~/core/net/features/featureHooks';
import { refreshFeaturesOf } from '~/core/net/features/features';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { type ExpiryChoice, expiryOptions } from './expiry';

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
export function useDeviceLimits(at: string): boolean | undefined {
  const { loading } = useLoad(at, () => refreshFeaturesOf(at));
  const features = useServerFeatures(at);
  return features === undefined && loading ? undefined : features?.device_limits === true;
}
