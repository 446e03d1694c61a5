/*
 * Shows a contact's speech level as a row that opens a sheet of choices. A choice goes through
 * `useSaved`, which is given the level from the props, a way to save and a way to read the level
 * again. The row's text and the mark in the menu both come from the value it returns, and its
 * error is shown below the row.
 */
import { Volume2 } from 'lucide-react';
import { useState } from 'react';
import { type Contact, fetchContact, setContactLevel } from '~/core/api/people/contacts';
import { unlessRefused } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { refreshAfterChange } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { useSaved } from '~/lib/async/useSaved';
import { dotted } from '~/lib/text';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { speechLevelMenu, speechLevelName } from '~/sessions/speechLevels';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { RowError } from '~/shell/ui/rows/RowText';
import { Section } from '~/shell/ui/rows/Section';

/** Chooses when the chats with a contact of the page's server are read aloud, unless a chat has its own level. */
export function PersonSpeechRow({ contact }: { contact: Contact }) {
  const t = useTranslate();
  const server = usePageServer();
  const [open, setOpen] = useState(false);
  const begin = useLateFailure();
  const { id, name } = contact;
  const title = t('people.level');

  // Null clears the contact's own level, and an undefined choice is sent as null too. The refresh
  // comes after the server has accepted the change; if the call fails it is skipped. The level
  // returned is the server's answer, not the one chosen.
  const save = async (chosen: Contact['level']) => {
    const level = await setContactLevel(id, chosen ?? null, { server });
    refreshAfterChange();
    return level;
  };
  // Fetches the contact anew from the same server; the result is undefined if the answer has no
  // contact.
  const readAgain = unlessRefused(async () => (await fetchContact(id, { server })).contact?.level);
  // The name holds both the server's key and the contact's id, so equal ids on two servers get
  // different names.
  const { value, set, error } = useSaved(contact.level, save, readAgain, {
    name: `person speech ${serverKeyAt(server)} ${id}`,
    begin: () => begin(dotted(name, title)),
  });

  const usual = { level: speechLevelName(t, 'quiet') };
  // Null and undefined differ here: null shows the default level, while undefined leaves `present`
  // empty and the row shows only its title.
  const present = value === null ? t('people.levelRowDefault', usual) : value && speechLevelName(t, value);
  // The first choice has level null and goes back to the default; the others follow the order of
  // `speechLevelMenu`.
  const choices = [
    { level: null, label: t('people.levelDefault', usual), note: t('people.levelDefaultNote') },
    ...speechLevelMenu.map(({ level, label, note }) => ({ level, label: t(label), note: t(note) })),
  ];
  // The sheet closes without waiting for the save, so a failure is shown on the row instead.
  const choose = (level: string | null) => {
    setOpen(false);
    set(level);
  };
  return (
    <Section>
      <LinkRow
        icon={<Volume2 size="1.2em" aria-hidden />}
        label={present ? t('people.levelRow', { level: present }) : title}
        testId="person-speech"
        onClick={() => setOpen(true)}
      />
      <RowError error={error && t('people.levelFailed')} />
      {open && (
        <ChoiceSheet label={title} title={name} onClose={() => setOpen(false)}>
          <ChoiceMenu label={title}>
            {choices.map(({ level, label, note }) => (
              <MenuItem key={level} chosen={level === value} onClick={() => choose(level)}>
                <span className="choice-text">
                  <span>{label}</span>
                  <span className="hint">{note}</span>
                </span>
              </MenuItem>
            ))}
          </ChoiceMenu>
          <p className="hint">{t('people.levelWhy')}</p>
        </ChoiceSheet>
      )}
    </Section>
  );
}
