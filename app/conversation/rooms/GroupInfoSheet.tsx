/*
 * Shows who is in a room and, for a group, lets the user rename or leave it. The sheet loads the
 * room once for its heading, name form and member list. A successful rename is written both to
 * that loaded data and to the session's row, so the two agree without another fetch. Rename and
 * leave share one action, and so one busy state and one error note.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { type ThreadSheetProps, useThreadPage } from '~/conversation/context/pageContext';
import { fetchRoom, leaveGroup, type RoomMember, renameGroup } from '~/core/api/conversations/groups';
import { usePageServer } from '~/core/net/pageServer';
import { titled } from '~/core/sessions/changes/rename';
import { changeRow } from '~/core/sessions/rows/rowChanges';
import { refreshAfterChange } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { personPath } from '~/people/personPath';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { Sheet } from '~/shell/overlay/Sheet';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import './rooms.css';

/**
 * The field takes current only as its first value, so later changes do not overwrite what is being
 * typed. After a rename, current equals the typed name and the save key is disabled again.
 */
function NameForm({ current, busy, onSave }: { current: string; busy: boolean; onSave: (name: string) => void }) {
  const t = useTranslate();
  const [text, setText] = useState(current);
  const name = text.trim();
  // Compared after trimming: with "Team" as the current name, " Team " is not new, and neither is
  // a blank field.
  const isNew = name !== '' && name !== current;
  // Checks isNew itself, so a submit that does not come from the key cannot save an unchanged or
  // blank name.
  const submit = () => isNew && onSave(name);
  return (
    <Form className="group-name-form" busy={busy} onSubmit={submit}>
      <Field
        label={t('thread.group.name')}
        data-testid="group-name"
        maxLength={100}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Key type="submit" data-testid="group-rename" disabled={!isNew}>
        {t('common.save')}
      </Key>
    </Form>
  );
}

/**
 * Members linked to a contact open that contact's card; the others are plain rows.
 */
function Members({ members, onOpen }: { members: RoomMember[]; onOpen: (contact: string) => void }) {
  const t = useTranslate();
  const { session } = useThreadPage();
  // Leaves out members without a name, except the user. The title counts what is left: five
  // members, two of them nameless, show as 3.
  const named = members.filter(({ you, name }) => you || name);
  if (named.length === 0) return null;
  return (
    <Section title={t('thread.group.people', { n: named.length })}>
      <List testId="group-people">
        {named.map(({ id, name, you, contact }) => {
          // A contact's name wins, even for the user's own entry. Without a contact, the user is
          // labelled as "you" and anyone else by the member's name.
          const label = contact?.name || (you && !contact ? t('thread.reply.you') : name);
          return (
            <ListRow
              key={id}
              className={contact && 'linked-member'}
              icon={
                <ContactAvatar
                  id={contact?.id ?? id}
                  name={label}
                  photo={contact ? undefined : null}
                  session={session}
                />
              }
              label={label}
              onClick={contact && (() => onOpen(contact.id))}
            />
          );
        })}
      </List>
    </Section>
  );
}

/** A room's people; a group can also be renamed and left. */
export function GroupInfoSheet({ onClose }: ThreadSheetProps<'groupInfo'>) {
  const t = useTranslate();
  const { session, follow } = useThreadPage();
  const navigate = useNavigate();
  const server = usePageServer();
  const load = useLoad(session, (signal) => fetchRoom(session, signal));
  const action = useAction();
  // Leaving takes two presses: the first sets this and turns the key into a warning, the second
  // leaves. It stays set until the sheet unmounts.
  const [confirming, setConfirming] = useState(false);
  const room = load.data;

  const rename = (wanted: string) =>
    action.run(
      'rename',
      async () => {
        // The name in the server's answer wins over the wanted one, which is used only if the
        // answer has none.
        const name = (await renameGroup(session, wanted)).name || wanted;
        load.setData((now) => ({ ...now, name }));
        changeRow(session, {}).accept(titled(name));
      },
      wanted,
    );
  const leave = () => {
    // Called at the press, before anything is awaited; its result does the navigation at the end.
    const followed = follow();
    return action.run('leave', async () => {
      // A rejection skips everything below, so the row is not archived and the sheet stays open
      // with the error.
      await leaveGroup(session);
      changeRow(session, {}).accept({ archived: true });
      refreshAfterChange();
      onClose();
      // Replaces the history entry, so that going back does not return to the group just left.
      followed.goTo({ path: '/chats', replace: true });
    });
  };
  // Closes the sheet before moving to the person's page.
  const openCard = (contact: string) => {
    onClose();
    void navigate(personPath(contact, server));
  };
  return (
    <Sheet
      label={t('thread.group.title')}
      className="room-sheet"
      title={t(room?.group ? 'thread.group.title' : 'thread.group.chatTitle')}
      onClose={onClose}
    >
      <LoadState of={load} />
      {room?.group && <NameForm current={room.name} busy={action.busy} onSave={rename} />}
      {room && <Members members={room.members} onOpen={openCard} />}
      {room?.group && (
        <KeyRow>
          <Key
            look={confirming ? 'danger' : 'plain'}
            data-testid="group-leave"
            data-sure={confirming || undefined}
            waits={action.busy}
            onClick={confirming ? leave : () => setConfirming(true)}
          >
            {t(confirming ? 'thread.group.leaveSure' : 'thread.group.leave')}
          </Key>
        </KeyRow>
      )}
      <ActionNote of={action} />
    </Sheet>
  );
}
