import { boxOf } from '~/core/sessions/drafts/box';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { useTypesOn } from '~/media/page/mediaContext';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';
import './addLinkForm.css';

interface AddLinkFormProps {
  /** Keeps the link until the server has taken it, also while the user is elsewhere. */
  draftKey: string;
  label: string;
  placeholder: string;
  waits?: boolean;
  /** Reports the outcome itself, and resolves to whether the link was added. */
  onAdd: (url: string) => Promise<boolean>;
}

/** Adds a pasted link to a list. A link that was refused stays in the box. */
export function AddLinkForm({ draftKey, label, placeholder, waits, onAdd }: AddLinkFormProps) {
  const t = useTranslate();
  const box = boxOf(draftKey);
  const text = useStore(box.textStore);
  const typesOn = useTypesOn(label);
  const adding = useAction();
  const url = text.trim();

  const submit = () =>
    adding.run('add', async () => {
      if ((await onAdd(url)) && box.text() === text) box.write('');
    });

  return (
    // The server judges the link; the browser would refuse one without its scheme.
    <Form className="media-add" noValidate onSubmit={submit}>
      <input
        type="url"
        className="input"
        aria-label={label}
        placeholder={placeholder}
        // biome-ignore lint/a11y/noAutofocus: the user is typing here
        autoFocus={typesOn}
        value={text}
        onChange={(event) => box.write(event.target.value)}
      />
      <Key type="submit" busy={adding.busy} disabled={!url} waits={waits}>
        {t(adding.busy ? 'media.practiceAdding' : 'media.practiceAdd')}
      </Key>
    </Form>
  );
}
