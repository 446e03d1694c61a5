import * as v from 'valibot';
import { fireAndForget, hasPlugin, registerNativePlugin } from '~/core/device/bridge';
import { translate } from '~/i18n/runtime';
import { field, record } from '~/lib/data/fields';

/** A sign-in page to open, and what to read there once the user is signed in. */
interface BridgeLoginRequest {
  url: string;
  userAgent?: string;
  fields: { id: string; required?: boolean; pattern?: string; sources?: unknown[] }[];
  extractJs?: string;
  waitForUrlPattern?: string;
}

/** The labels of the buttons around the page. */
interface Keys {
  cancel: string;
  done: string;
}

interface LoginPlugin {
  open(request: BridgeLoginRequest & Keys & { missing: string }): Promise<unknown>;
  openDeviceCode(request: { url: string; code: string; paste: string } & Keys): Promise<unknown>;
  close(): Promise<unknown>;
}

const plugin = registerNativePlugin<LoginPlugin>('BridgeLogin');

export const hasBridgeLogin = () => hasPlugin('BridgeLogin');

const keys = (): Keys => ({ cancel: translate('common.cancel'), done: translate('bridges.webDone') });

/** Lets the user sign in on a site, and returns the captured values by field. Rejects if the user closes the page. */
export const openBridgeLogin = async (request: BridgeLoginRequest): Promise<Record<string, string>> =>
  v.parse(
    field('values', record(v.string())),
    await plugin.open({ ...request, ...keys(), missing: translate('bridges.webMissing') }),
  );

/** Opens the page where the user types a code, which the shell has copied. False where a browser has to do it. */
export function openBridgeDeviceCode(request: { url: string; code: string }): boolean {
  if (!hasBridgeLogin()) return false;
  fireAndForget(() => plugin.openDeviceCode({ ...request, ...keys(), paste: translate('bridges.codeCopiedPaste') }));
  return true;
}

export function closeBridgeLogin(): void {
  if (hasBridgeLogin()) fireAndForget(() => plugin.close());
}
