import { useEffect, useState } from 'react';
import { deleteSavedDraft, fetchSavedDrafts, type SavedDraft } from '~/core/api/conversations/drafts';
import { highestFirst } from '~/lib/data/lists';

/** Returns a function that aborts the request. A failure leaves the list as it is. */
function load(onLoaded: (drafts: SavedDraft[]) => void): () => void {
  const request = new AbortController();
  fetchSavedDrafts(request.signal).then(
    ({ drafts }) => request.signal.aborted || onLoaded(drafts),
    () => {},
  );
  return () => request.abort();
}

const without = (drafts: SavedDraft[], { id }: SavedDraft) => drafts.filter((draft) => draft.id !== id);

/** The drafts that the user has put aside on the server. They load on mount, and whenever `enabled` turns true. */
export function useSavedDrafts(enabled = true) {
  const [drafts, setDrafts] = useState<SavedDraft[]>([]);
  useEffect(() => (enabled ? load(setDrafts) : undefined), [enabled]);

  /** Puts a draft that was just saved first. */
  const add = (draft: SavedDraft) => setDrafts((all) => [draft, ...without(all, draft)]);

  /** Removes a draft at once. Resolves to false, with the draft back in the list, if the server did not delete it. */
  const remove = async (draft: SavedDraft): Promise<boolean> => {
    setDrafts((all) => without(all, draft));
    try {
      await deleteSavedDraft(draft.id);
      return true;
    } catch {
      setDrafts((all) => highestFirst([...without(all, draft), draft], ({ at }) => at));
      return false;
    }
  };
  return { drafts, reload: () => load(setDrafts), add, remove };
}
