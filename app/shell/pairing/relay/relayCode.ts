import { parseUrl, withoutSlash } from '~/core/pairing/serverBase';

const codeForm = /^[A-Z0-9]{6}$/;
const typedForm = /^[a-z0-9]{3}[\s-]?[a-z0-9]{3}$/i;

/** Normalises a typed code to the relay's form. */
export const normalizeRelayCode = (code: string) => code.toUpperCase().replace(/[^A-Z0-9]/g, '');

/** Names a new device's request. */
export interface RelayCode {
  code: string;
  /** The hash of the device's key. A typed code has none, nor has the link of an older app. */
  key?: string;
}

/** Parses scanned or typed text: a bare code, or the link in the new device's QR code. */
export function parseRelayCode(text: string): RelayCode | undefined {
  const given = text.trim();
  const url = parseUrl(given);
  if (!url) return typedForm.test(given) ? { code: normalizeRelayCode(given) } : undefined;
  const code = normalizeRelayCode(url.searchParams.get('code') ?? '');
  const key = new URLSearchParams(url.hash.slice(1)).get('key') ?? undefined;
  return withoutSlash(url.pathname).endsWith('/pair') && codeForm.test(code) ? { code, key } : undefined;
}
