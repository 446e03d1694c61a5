import { parseUrl, withoutSlash } from '~/core/pairing/serverBase';

const codeForm = /^[A-Z0-9]{6}$/;
const typedForm = /^[a-z0-9]{3}[\s-]?[a-z0-9]{3}$/i;

/** A code as the relay knows it, however it was written. */
export const normalizeRelayCode = (code: string) => code.toUpperCase().replace(/[^A-Z0-9]/g, '');

/** The code in what was scanned or typed: the code alone, or the link of the new device's picture. */
export function parseRelayCode(text: string): string | undefined {
  const given = text.trim();
  const url = parseUrl(given);
  if (!url) return typedForm.test(given) ? normalizeRelayCode(given) : undefined;
  const code = normalizeRelayCode(url.searchParams.get('code') ?? '');
  return withoutSlash(url.pathname).endsWith('/pair') && codeForm.test(code) ? code : undefined;
}
