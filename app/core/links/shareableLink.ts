import { loadCachedTargets } from '~/core/cache/lists';
import { addressPart } from '~/lib/text';
import { ownScheme } from './threadLinks';

/** A link to a thread that can be given to others: an address of the user's server where it has one. */
export async function threadLink(session: string): Promise<string> {
  const targets = await loadCachedTargets();
  return (targets?.thread_link || ownScheme) + addressPart(session);
}
