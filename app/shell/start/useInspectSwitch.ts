import { useEffect } from 'react';
import { setWebViewInspectable, useInspectable } from '~/core/native/shell/inspectable';
import { useAdvancedMode } from '~/core/net/features/advancedMode';

/** Lets a computer look into the app's page while the user has switched that on. */
export function useInspectSwitch(): void {
  const inspectable = useInspectable();
  const on = useAdvancedMode() && inspectable;
  useEffect(() => setWebViewInspectable(on), [on]);
}
