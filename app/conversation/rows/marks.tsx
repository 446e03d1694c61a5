import { Printed } from '~/conversation/text/Printed';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';
import { isRealTime } from '~/lib/time';

/** Who a message came from, when another person sent it into the thread. */
export function PeerNote() {
  const t = useTranslate();
  const peer = useRowItem().message?.peer;
  return peer ? <p className="peer-note">{t('thread.fromPeer', { name: peer.name })}</p> : null;
}

/** The command that a message ran. */
export function CommandChip() {
  const command = useRowItem().message?.command;
  return command ? (
    <code className="command-chip">{showDirectionMarks(command.text ?? JSON.stringify(command))}</code>
  ) : null;
}

/** A shell command of the user with what it printed. */
export function ShellBlock() {
  const t = useTranslate();
  const shell = useRowItem().message?.shell;
  if (!shell) return null;
  const { command, stdout, stderr } = shell;
  const ended = stdout !== undefined || stderr !== undefined;
  return (
    <div className="shell-block">
      <code>! {showDirectionMarks(command)}</code>
      {stdout && <Printed text={stdout} />}
      {stderr && <Printed text={stderr} className="failed" />}
      {!ended && <p className="hint">{t('thread.shellRunning')}</p>}
      {ended && !stdout && !stderr && <p className="hint">{t('thread.shellNoOutput')}</p>}
    </div>
  );
}

/** Says who has read a message of the user, or that it was taken back. */
export function ReadMark() {
  const t = useTranslate();
  const { retracted, readBy = [] } = useRowItem();
  if (retracted) return <p className="retracted-mark">{t('composer.takenBack')}</p>;
  if (!readBy.length) return null;
  return (
    <p className="read-mark" data-testid="read-mark">
      {readBy.length === 1
        ? t('thread.readBy.one', { name: readBy[0] })
        : t('thread.readBy.many', { n: readBy.length, names: readBy.join(', ') })}
    </p>
  );
}

const time = { hour: 'numeric', minute: '2-digit' } as const;

/** When a reply was written: the hour, and the day unless it is today. */
export function MessageTime({ at }: { at: Date }) {
  // A timestamp beyond the range of dates would make `toISOString` throw, and take the conversation with it.
  if (!isRealTime(at.getTime())) return null;
  const isToday = at.toDateString() === new Date().toDateString();
  const day = isToday ? '' : `${formatDate(at, { day: 'numeric', month: 'short' })} `;
  return (
    <time className="msg-time" dateTime={at.toISOString()}>
      {day}
      {formatDate(at, time)}
    </time>
  );
}
