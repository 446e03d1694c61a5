import { useEffect, useState } from 'react';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { useComposer } from '~/composer/useComposer';
import { type ThreadSheetProps, useThreadPage } from '~/conversation/context/pageContext';
import { convertSession } from '~/core/api/conversations/conversations';
import { agentLabel } from '~/core/model/harnesses';
import { joinSharedFiles } from '~/core/model/sharedFiles';
import { threadPath } from '~/core/net/links/threadLinks';
import { boxOf } from '~/core/sessions/drafts/box';
import { dropWords, handOver } from '~/core/sessions/sends/sends';
import { FileChipList } from '~/files/chips/FileChipList';
import { chipsFromPaths } from '~/files/chips/fileChip';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { useFollow } from '~/shell/notices/useFollow';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { useContinueAgents } from './continueAgents';

type Copy = Awaited<ReturnType<typeof convertSession>>;

/** What the new thread tells the user about the copy; empty when all went well. */
const copyNotice = (t: Translate, { loss, sent, send_error }: Copy, firstMessage: string) =>
  [
    loss && t('thread.continueIn.loss', { loss }),
    firstMessage && sent === false && t('thread.continueIn.notSent', { why: send_error }),
  ]
    .filter(Boolean)
    .join(' ');

/** Copies the thread into a new session of another agent, or of this machine, and opens that. */
export function ContinueInSheet({ sheet, onClose }: ThreadSheetProps<'continueIn'>) {
  const t = useTranslate();
  const { session, title, row } = useThreadPage();
  const follow = useFollow({ whileShown: true });
  const agents = useContinueAgents();
  const [chosen, setChosen] = useState<string>();
  // It outlives the sheet, which may be closed before the words are refused.
  const draftKey = `(continue ${session})`;
  const [given] = useState(sheet.text);
  const composer = useComposer(draftKey);
  const { text: box } = composer;
  const text = useStore(box);
  const files = useStore(composer.files);
  // As while a message is edited, what was begun here before waits meanwhile.
  useEffect(() => {
    if (given) boxOf(draftKey).setTarget({ id: given, text: given, edit: true });
    else boxOf(draftKey).show();
  }, [draftKey, given]);
  const copying = useAction();
  const host = row?.frozen?.host;
  const agent = chosen ?? agents[0] ?? '';
  const heading = t(host ? 'thread.frozen.hereTitle' : 'thread.continueIn.title');

  const copy = () => {
    const followed = follow();
    return copying.run('copy', async () => {
      const firstMessage = joinSharedFiles(text.trim(), files);
      const sentAt = nowSeconds();
      const copied = await convertSession({ session, agent, text: firstMessage });
      if (firstMessage) {
        // Refused words wait in the new thread's text box, so that they can be sent again.
        if (copied.sent === false) boxOf(copied.session).put({ text: firstMessage });
        else handOver(copied.session, { text: firstMessage, sentAt });
        // They are with the copy now, so this thread no longer offers them.
        dropWords(session, firstMessage);
      }
      // The sheet may have been opened again for other words.
      if (boxOf(draftKey).text() === joinSharedFiles(text, files)) boxOf(draftKey).take();
      const notice = copyNotice(t, copied, firstMessage);
      onClose();
      const offer = t('newChat.ready', { words: title });
      followed.goTo({ path: threadPath(copied.session), state: notice ? { notice } : null, offer });
    });
  };
  return (
    <Sheet label={heading} testId="continue-in-sheet" hint={title} onClose={onClose}>
      <p>{host ? t('thread.frozen.hereNote', { host }) : t('thread.continueIn.note')}</p>
      <ChoiceList
        label={t('thread.branch.agent')}
        testId="continue-in-agents"
        value={agent}
        options={agents.map((id) => ({ value: id, label: agentLabel(id) }))}
        busy={copying.busy}
        onChange={setChosen}
      />
      <AutoGrow
        className="input"
        rows={3}
        data-testid="continue-in-text"
        aria-label={t('thread.continueIn.first')}
        placeholder={t('thread.continueIn.first')}
        readOnly={copying.busy}
        value={text}
        onChange={(event) => box.set(event.target.value)}
      />
      <FileChipList chips={chipsFromPaths(files)} className="in-composer" onRemove={composer.handle.detach} />
      {copying.busy && <Note>{t('thread.continueIn.copying')}</Note>}
      {copying.error && (
        <Note failed testId="continue-in-error">
          {t('thread.continueIn.failed', { why: copying.error.message })}
        </Note>
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        <Key look="primary" data-testid="continue-in-go" disabled={!agent} waits={copying.busy} onClick={copy}>
          {t(host ? 'thread.frozen.hereGo' : 'thread.continueIn.go', { agent: agentLabel(agent) })}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
