import { useState } from 'react';
import { type MediaSaveRequest, savedTexts, saveFailureText, saveMedia } from '~/files/saveMedia';
import type { TextKey } from '~/i18n/runtime';
import { failureMs } from '~/lib/dom/visibility';
import { useTimedState } from '~/lib/useTimedState';

/** Saves the viewer's item, one save at a time, with the note that tells how it is going. */
export function useSaving(request: MediaSaveRequest | undefined) {
  const [busy, setBusy] = useState(false);
  const [outcome, setOutcome] = useTimedState<TextKey>(failureMs);

  const start = async () => {
    if (!request || busy) return;
    setBusy(true);
    setOutcome(await saveMedia(request).then((where) => savedTexts[where], saveFailureText));
    setBusy(false);
  };
  const note: TextKey | undefined = busy ? 'viewer.saving' : outcome;
  return { busy, note, start };
}
