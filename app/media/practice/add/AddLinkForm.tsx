import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import type { PracticeActions } from '~/media/practice/usePracticeActions';
import { Key } from '~/shell/ui/Key';

/** Adds a practice by the link of a video or of a podcast's feed. */
export function AddLinkForm({ actions }: { actions: PracticeActions }) {
  const t = useTranslate();
  const [link, setLink] = useState('');
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void actions.add(link.trim(), () => setLink(''));
  };
  return (
    // The server judges the link; the browser would refuse one without its scheme.
    <form className="practice-add" noValidate onSubmit={submit}>
      <input
        className="input"
        type="url"
        value={link}
        placeholder={t('media.practiceAddPlaceholder')}
        aria-label={t('media.practiceAddLabel')}
        onChange={(event) => setLink(event.target.value)}
      />
      <Key type="submit" busy={actions.adding} disabled={!link.trim() || actions.busy}>
        {t(actions.adding ? 'media.practiceAdding' : 'media.practiceAdd')}
      </Key>
    </form>
  );
}
