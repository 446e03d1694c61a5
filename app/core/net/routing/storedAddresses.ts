import { withoutSlash } from '~/core/servers/serverBase';
import { rewriteStored } from '~/lib/storage';

/** What the pairings say of their addresses, and where servers have moved. A move changes these by itself. */
const ownKeys = ['mivora.chat.device', 'mivora.chat.otherPairings', 'mivora.chat.baseUrl', 'mivora.chat.movedServers'];

/**
 * Replaces a server's address wherever it is stored, such as in a list's filter or in the choices for a new chat. What
 * is kept under an address stays there (`byServer.ts`), and so does what the user has written.
 */
export function moveStoredAddresses(oldBase: string, newBase: string): void {
  const [old, moved] = [oldBase, newBase].map(withoutSlash) as [string, string];
  const quoted = JSON.stringify(old).replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const value = new RegExp(`(?<!"(?:text|words|q)":)${quoted}(?!:)`, 'g');
  const rewrite = (text: string, key: string) => {
    if (ownKeys.includes(key)) return text;
    return text === old ? moved : text.replace(value, () => JSON.stringify(moved));
  };
  // Open stores read this as they would a change from another tab.
  rewriteStored('mivora.', rewrite, (key) => globalThis.dispatchEvent?.(new StorageEvent('storage', { key })));
}
