import { ToolChip } from '~/composer/tools/ToolChip';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { ReadReceiptsChip } from '~/conversation/voice/marks/ReadReceiptsChip';
import { backMarkLabel } from '~/core/sessions/holds/holdLabels';
import { useQuietMarks } from '~/core/sessions/holds/holds';
import { useTranslate } from '~/i18n/runtime';
import { SendThroughChip } from './tools/SendThroughChip';
import { ToneChip } from './tools/ToneChip';
import './rooms.css';

/** `when` is the text of a pending reminder. */
function RemindChip({ when, onOpen }: { when: string | null; onOpen: () => void }) {
  const t = useTranslate();
  return (
    <ToolChip data-testid="remind-chip" on={when !== null} title={t('thread.remindTitle')} onClick={onOpen}>
      {when ?? t('composer.remindMe')}
    </ToolChip>
  );
}

/** The chips under the text box of a chat with people. */
export function RoomTools() {
  const t = useTranslate();
  const { session, row, openSheet } = useThreadPage();
  const { reminderOf, isReminderDue } = useQuietMarks();
  const reminder = isReminderDue(session, row?.remind) ? null : reminderOf(session, row?.remind);
  const contact = row?.contact;
  const person = contact?.id ? { id: contact.id, name: contact.name ?? '' } : null;
  return (
    <>
      <ToneChip session={session} />
      <SendThroughChip session={session} person={person} network={row?.network?.name ?? ''} />
      <RemindChip when={reminder && backMarkLabel(t, reminder)} onOpen={() => openSheet({ name: 'remind' })} />
      <ReadReceiptsChip />
    </>
  );
}
