import { parseUrl, withoutSlash } from '~/core/pairing/serverBase';

const codeForm = /^[A-Z0-9]{6}$/;
const typedForm = /^[a-z0-9]{3}[\s-]?[a-z0-9]{3}$/i;

/** Normalises a typed code to the relay's form. */
export const normalizeRelayCode = (code: string) => code.toUpperCase().replace(/[^A-Z0-9]/g, '');

/** Extracts the code from scanned or typed text: a bare code, or the link in the new device's QR code. */
export function parseRelayCode(text: string): string | undefined {
  const given = text.trim();
  const url = parseUrl(given);
  if (!url) return typedForm.test(given) ? normalizeRelayCode(given) : undefined;
  const code = normalizeRelayCode(url.searchParams.get('code') ?? '');
  return withoutSlash(url.pathname).endsWith('/pair') && codeForm.test(code) ? code : undefined;
}
