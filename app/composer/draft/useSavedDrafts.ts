import { addSavedDraft, deleteSavedDraft, fetchSavedDrafts, type SavedDraft } from '~/core/api/conversations/drafts';
import { errorText } from '~/core/net/apiError';
import { pairingStore } from '~/core/pairing/pairings';
import { useLoad } from '~/lib/async/useLoad';
import { highestFirst } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';

const without = (drafts: SavedDraft[], { id }: SavedDraft) => drafts.filter((draft) => draft.id !== id);

/** The drafts that the user has put aside on the current server. They load on mount, and whenever `enabled` turns true. */
export function useSavedDrafts(enabled = true) {
  const at = useStore(pairingStore, ({ base }) => base);
  const load = useLoad(enabled ? at : null, async (signal) => (await fetchSavedDrafts({ at, signal })).drafts);
  const { data: drafts = [], setData: setDrafts } = load;

  /** Saves a text as the first draft. */
  const save = async (text: string, isPrivate: boolean): Promise<SavedDraft> => {
    const answer = await addSavedDraft(text, nowSeconds(), isPrivate, { at });
    const draft = { ...answer, text: answer.text || text };
    setDrafts((all) => [draft, ...without(all, draft)]);
    // A list that has not loaded yet takes it from the server.
    load.reload();
    return draft;
  };

  /** Removes a draft at once. If the server did not delete it, it comes back, and this resolves to the reason. */
  const remove = async (draft: SavedDraft): Promise<string> => {
    setDrafts((all) => without(all, draft));
    try {
      await deleteSavedDraft(draft.id, { at });
      return '';
    } catch (error) {
      setDrafts((all) => highestFirst([...without(all, draft), draft], (one) => one.at));
      // Only the answer may have been lost.
      load.reload();
      return errorText(error);
    }
  };
  return { drafts, load, save, remove };
}
