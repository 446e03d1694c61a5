import { fetchContacts } from '~/core/api/people/contacts';
import { useLoad } from '~/lib/async/useLoad';

/** Searches the contacts while `enabled`: at once for an empty query, else after a pause in typing. */
export function useContactSearch(query: string, enabled: boolean, debounceMs = 150) {
  const words = query.trim();
  const { data, error, reload } = useLoad(enabled ? [words] : null, (signal) => fetchContacts(words, signal), {
    debounceMs: words ? debounceMs : 0,
    keepPrevious: true,
  });
  return { found: data?.contacts ?? null, error: error?.message ?? '', reload };
}
