/*
 * Tells the user that a message waits for a slot, polling the report of the thread's server and
 * picking out the entries for this thread. Until the report arrives, only the busy text and the
 * run-now key can show.
 */
import { threadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { SlotHolders } from './SlotHolders';
import { bumpedText } from './slotTexts';
import { useSlots } from './useSlots';

/** The mark of a message that waits for a free run slot: who holds the slots, and the key that runs it now. */
export function SlotWait({ session, onRunNow }: { session: string; onRunNow?: () => void }) {
  const t = useTranslate();
  const slots = useSlots(true, threadServer(session));
  // Undefined before the report arrives or if it does not list the thread as held; `goesFirst` is
  // then false.
  const held = slots?.held.find((entry) => entry.session === session);
  const bumped = slots?.bumped.find((entry) => entry.session === session);
  // A thread already marked high gets a note in place of the run-now key.
  const goesFirst = held?.slot === 'high';
  return (
    <div className="slot-wait" role="status" data-testid="slot-wait">
      <span>{t('thread.heldBusy')}</span>
      {goesFirst && (
        <p data-testid="slot-marked">
          {t(held.slot_from === 'speech' ? 'thread.slots.speechRunsNow' : 'thread.slots.marked')}
        </p>
      )}
      {!goesFirst && onRunNow && (
        <Key data-testid="run-now" title={t('thread.runNowTitle')} onClick={() => onRunNow()}>
          {t('thread.runNow')}
        </Key>
      )}
      {bumped && <p>{bumpedText(t, bumped)}</p>}
      {slots && slots.holders.length > 0 && <SlotHolders slots={slots} here={session} />}
    </div>
  );
}
