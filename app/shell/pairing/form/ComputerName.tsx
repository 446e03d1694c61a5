/*
 * Lets the user name this computer, and saves each change as it is typed, so there is no separate
 * save step. In the native app it renders nothing.
 */
import { useState } from 'react';
import { isNative } from '~/core/native/bridge';
import { computerName, setComputerName } from '~/core/pairing/deviceNames';
import { useTranslate } from '~/i18n/runtime';
import { Field } from '~/shell/ui/Field';

/** What the user calls this computer. A phone has its own name. */
export function ComputerName() {
  const t = useTranslate();
  const [name, setName] = useState(computerName);
  // This return stands after the hooks, since React needs the same hooks to run in each render.
  if (isNative()) return null;
  const change = (next: string) => {
    setName(next);
    setComputerName(next);
  };
  return (
    <Field
      data-testid="this-computer"
      label={t('pairing.thisComputer')}
      hint={t('pairing.thisComputerHint')}
      value={name}
      onChange={(event) => change(event.target.value)}
    />
  );
}
