/*
 * Lets the user say who a room's person is, in a sheet that starts with a choice between adding a
 * new contact and finding an existing one. Both steps report their answer through the same
 * callback, which sends it to the server, closes the sheet and updates the cached row. The sheet
 * owns that one action, so its busy state and its note are shared by the steps, and Back leads
 * from either step to the choice.
 */
import { UserPlus, UserSearch } from 'lucide-react';
import { useState } from 'react';
import { type ThreadSheetProps, useThreadPage } from '~/conversation/context/pageContext';
import { linkRoomContact } from '~/core/api/people/contacts';
import { usePageServer } from '~/core/net/pageServer';
import { patchCachedSession } from '~/core/sessions/rows/rowChanges';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { PeopleFoundList, useContactSearch } from '~/people/PeopleFoundList';
import { Sheet } from '~/shell/overlay/Sheet';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import './rooms.css';

/**
 * Milliseconds, handed to the contact search as its debounce time.
 */
const searchDebounceMs = 200;
const maxResults = 20;

/**
 * Taken from the API function's own parameter, so the steps cannot drift from what it accepts.
 * They pass `{ new: { name } }` or `{ id }`.
 */
type Who = Parameters<typeof linkRoomContact>[1];

interface StepProps {
  busy: boolean;
  onLink: (who: Who) => void;
}

/**
 * The suggestion only seeds the field: a later change of the title does not overwrite what was
 * typed. Going back unmounts the step, so opening it again starts from the title once more.
 */
function AddStep({ suggested, busy, onLink }: StepProps & { suggested: string }) {
  const t = useTranslate();
  const [text, setText] = useState(suggested);
  const name = text.trim();
  // Works on the trimmed name, so a field of spaces submits nothing, in line with the disabled
  // key.
  const submit = () => name && onLink({ new: { name } });
  return (
    <Form className="room-contact-form" busy={busy} onSubmit={submit}>
      <Field
        autoFocus
        label={t('people.editName')}
        data-testid="room-contact-name"
        maxLength={120}
        autoCapitalize="words"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <KeyRow>
        <Key type="submit" look="primary" data-testid="room-contact-save" disabled={!name} waits={busy}>
          {t(busy ? 'viewer.saving' : 'thread.roomContactSave')}
        </Key>
      </KeyRow>
    </Form>
  );
}

function LinkStep({ busy, onLink }: StepProps) {
  const t = useTranslate();
  const server = usePageServer();
  const [query, setQuery] = useState('');
  // The list gets null until there is a result, which keeps "no answer yet" apart from an empty
  // result. Of 35 people found, the first 20 are shown; an error takes the place of the list.
  const { found, error } = useContactSearch(query, true, { debounceMs: searchDebounceMs, server });
  return (
    <>
      <Field
        autoFocus
        type="search"
        label={t('thread.roomContactSearch')}
        data-testid="room-contact-q"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <div className="room-contact-results">
        {error ? (
          <Note failed>{error.message}</Note>
        ) : (
          <PeopleFoundList
            found={found ? found.slice(0, maxResults) : null}
            waits={busy}
            emptyText={t('thread.roomContactNone')}
            rowTestId="room-contact-person"
            onPick={({ id }) => onLink({ id })}
          />
        )}
      </div>
    </>
  );
}

/** Asks who a room's unknown person is: a new contact, or one that exists. */
export function RoomContactSheet({ onClose }: ThreadSheetProps<'roomContact'>) {
  const t = useTranslate();
  const { session, title, showNote } = useThreadPage();
  const [step, setStep] = useState<'choose' | 'add' | 'link'>('choose');
  const linking = useAction();
  const heading = t('thread.roomContactTitle', { name: title });

  // The last argument is the typed name for a new contact and undefined for an existing one, of
  // whom only the id is known here.
  const link = (who: Who) =>
    linking.run(
      'link',
      async () => {
        // If this call rejects, the lines below are skipped: the sheet stays open and the cached
        // row keeps its old state.
        const { contact } = await linkRoomContact(session, who);
        onClose();
        // `link` is cleared in either case, but `contact` is written only when the server returned
        // one. Spreading a missing contact adds no key, so the patch cannot blank a cached
        // contact; the note then says that the link is pending.
        patchCachedSession(session, { link: false, ...(contact && { contact }) });
        if (!contact) showNote({ text: t('thread.roomContactPending') });
      },
      'new' in who ? who.new.name : undefined,
    );
  return (
    <Sheet
      label={heading}
      className="room-sheet"
      testId="room-contact-sheet"
      onBack={step === 'choose' ? undefined : () => setStep('choose')}
      onClose={onClose}
    >
      <ActionNote of={linking} />
      {step === 'choose' && (
        <Section>
          <LinkRow
            icon={<UserPlus aria-hidden />}
            label={t('thread.roomContactAdd')}
            hint={t('thread.roomContactAddHint')}
            testId="room-contact-add"
            onClick={() => setStep('add')}
          />
          <LinkRow
            icon={<UserSearch aria-hidden />}
            label={t('thread.roomContactLink')}
            hint={t('thread.roomContactLinkHint')}
            testId="room-contact-link"
            onClick={() => setStep('link')}
          />
        </Section>
      )}
      {step === 'add' && <AddStep suggested={title} busy={linking.busy} onLink={link} />}
      {step === 'link' && <LinkStep busy={linking.busy} onLink={link} />}
    </Sheet>
  );
}
