/*
 * Holds the text of one input and hands the trimmed link to `saved.add`, with `useAction`
 * providing the busy state that disables the key. Blanks alone count as no link.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import type { SavedItems } from './SavedItems';

/** Saves a pasted link as a podcast. */
export function AddPodcastForm({ saved }: { saved: SavedItems }) {
  const t = useTranslate();
  const [text, setText] = useState('');
  const adding = useAction();
  const url = text.trim();

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    if (!url) return;
    void adding.run('add', async () => {
      // The input is emptied only after `add` gives a truthy answer, so a link that was not added
      // stays there to be corrected or sent again.
      if (await saved.add(url)) setText('');
    });
  };
  return (
    <form className="library-add" noValidate onSubmit={submit}>
      <input
        type="url"
        className="input"
        aria-label={t('media.podAddLabel')}
        placeholder={t('media.podAddPlaceholder')}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Key type="submit" busy={adding.busy} disabled={!url || adding.busy}>
        {t(adding.busy ? 'media.practiceAdding' : 'media.practiceAdd')}
      </Key>
    </form>
  );
}
