import { useLayoutEffect, useRef, useState } from 'react';
import type { AccessChange } from '~/core/api/account/access';
import { errorText } from '~/core/model/apiError';
import { deviceRoles, roleLabel } from '~/devices/list/deviceLabels';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { sendFormDraft, useFormDraft } from '~/settings/page/useFormDraft';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/** The name under which the typed address is kept until it is added. */
const addForm = 'person';
const defaultRole = 'member';

export type SaveAccess = (change: AccessChange) => Promise<void>;

interface AddPersonProps {
  server: string;
  save: SaveAccess;
}

/**
 * A box for one address after the other. They are sent in their order, and the next one can be typed meanwhile. A refused one
 * comes back into the box if that is empty.
 */
export function AddPerson({ server, save }: AddPersonProps) {
  const t = useTranslate();
  const adding = useActionQueue();
  /** Why addresses were refused. The user may be typing the next ones, and read it only after the last. */
  const [refusals, setRefusals] = useState<readonly { name: string; why: string }[]>([]);
  const box = useRef<HTMLInputElement>(null);
  const { fields, change } = useFormDraft(server, addForm, { email: '', role: defaultRole });
  /** What is sent leaves the box at once. The device keeps it until the server has it. */
  const [isSent, setSent] = useState(false);
  /** The refused address that the box has got back. */
  const [returned, setReturned] = useState('');
  const typed = isSent ? '' : fields.email;
  const email = typed.trim();
  /** The role for an address that is yet to be typed. It is kept only together with that. */
  const [nextRole, setNextRole] = useState(defaultRole);
  const role = email ? fields.role : nextRole;

  const changeEmail = (next: string) => {
    // Whoever types over a refused address goes on with the next one, and has yet to read why that one is missing.
    const isNext = returned !== '' && next.length < 2;
    if (isNext) setReturned('');
    change({ email: next, role: next.trim() && !isNext ? role : defaultRole });
    setSent(false);
    if (email || next.trim()) setNextRole(defaultRole);
  };

  useLayoutEffect(() => {
    // Whoever types on without looking mustn't let in two addresses as one.
    if (returned && document.activeElement === box.current) box.current?.select();
  }, [returned]);

  const add = async () => {
    const name = showDirectionMarks(email);
    if (!email || adding.isQueued(name)) return;
    setRefusals((all) => all.filter((one) => one.name !== name && one.name !== returned));
    setReturned('');
    setSent(true);
    const dropSent = sendFormDraft(server, addForm);
    const job = () =>
      save({ email, role }).catch((error) => {
        setRefusals((all) => [...all, { name, why: errorText(error) }]);
        throw error;
      });
    if (await adding.run(name, job, name)) return dropSent();
    if (box.current?.value !== '') return;
    change({ email, role });
    setSent(false);
    setReturned(name);
  };
  return (
    <Form className="subpage-form" onSubmit={add}>
      {refusals.map(({ name, why }) => (
        <Note key={name} failed>
          {t('common.labelled', { label: name, value: why })}
        </Note>
      ))}
      <Field
        ref={box}
        label={t('peopleAccess.addLabel')}
        inputMode="email"
        value={typed}
        onChange={(event) => changeEmail(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // The browser would press the key, which ignores presses whenever the list above it has grown.
          event.preventDefault();
          if (!isTakenByInputMethod(event)) void add();
        }}
        {...verbatimInput}
      />
      <SelectRow
        label={t('peopleAccess.roleLabel')}
        value={role}
        options={deviceRoles.map((value) => ({ value, label: roleLabel(t, value) }))}
        onChange={(next) => (email ? change({ role: next }) : setNextRole(next))}
      />
      <GrantKeys of={server}>
        <KeyRow>
          <Key type="submit" look="primary" disabled={!email}>
            {t('peopleAccess.add')}
          </Key>
        </KeyRow>
      </GrantKeys>
      {adding.busy && <Note>{t('composer.sendingFile', { name: formatItems(adding.names) })}</Note>}
    </Form>
  );
}
