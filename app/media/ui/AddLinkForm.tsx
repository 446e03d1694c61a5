import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { emptyIfStill } from '~/lib/text';
import { useTyped, useTypesOn } from '~/media/page/mediaContext';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';
import './addLinkForm.css';

interface AddLinkFormProps {
  label: string;
  placeholder: string;
  waits?: boolean;
  /** Reports the outcome itself, and resolves to whether the link was added. */
  onAdd: (url: string) => Promise<boolean>;
}

/** Adds a pasted link to a list. A link that was refused stays in the box. */
export function AddLinkForm({ label, placeholder, waits, onAdd }: AddLinkFormProps) {
  const t = useTranslate();
  const [text, setText] = useTyped('link');
  const typesOn = useTypesOn(label);
  const adding = useAction();
  const url = text.trim();

  const submit = () =>
    adding.run('add', async () => {
      if (await onAdd(url)) setText(emptyIfStill(text));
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
        onChange={(event) => setText(event.target.value)}
      />
      <Key type="submit" busy={adding.busy} disabled={!url} waits={waits}>
        {t(adding.busy ? 'media.practiceAdding' : 'media.practiceAdd')}
      </Key>
    </Form>
  );
}
