/*
 * Builds the row of chips under a room's text box: tone, outgoing network, reminder and read
 * receipts. The thread's page context supplies the session and its row, from which the person, the
 * network name and the reminder are derived and passed down. The network chip loads the person's
 * networks and hands them to its sheet, where a pick opens the chat on another network and carries
 * the unsent text along. That carrying lasts only as long as the sheet is mounted, so closing the
 * sheet cancels it.
 */
import { ChevronDown } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { openWhenShown } from '~/composer/composerBox';
import { ToolChip } from '~/composer/tools/ToolChip';
import { useThreadPage } from '~/conversation/context/pageContext';
import { carryFilesToThread } from '~/conversation/new/send/carryFiles';
import { ReadReceiptsChip } from '~/conversation/voice/marks/ReadReceiptKeys';
import type { TextOption } from '~/core/api/people/contacts';
import { usePageServer } from '~/core/net/pageServer';
import { boxOf } from '~/core/sessions/drafts/box';
import { backMarkLabel } from '~/core/sessions/holds/holdLabels';
import { useQuietMarks } from '~/core/sessions/holds/holds';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { canUseWay, textWayKey, useOpenTextWay, useTextWays } from '~/people/textWays';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { RowText } from '~/shell/ui/rows/RowText';
import { chooseRegister, plainRegister, useTidyIntents } from '~/speech/tidy/registers';
import { useTidyOfferOn } from '~/speech/tidy/tidyOffer';
import './rooms.css';

/** Chooses the tone in which a room's messages are tidied. */
function ToneChip({ session }: { session: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const { intents, last } = useTidyIntents(useTidyOfferOn(), session);
  // `||` makes an empty stored key fall back to the plain register as well.
  const tone = last || plainRegister;
  // A stored tone may be absent from the offered ones. The chip then shows the first label, while
  // no item in the menu is marked as chosen, because the items compare with `tone`.
  const shown = intents.find(({ key }) => key === tone) ?? intents[0];
  // With no tones on offer there is no chip at all.
  if (!shown) return null;

  const close = () => setOpen(false);
  const pick = (key: string) => {
    close();
    chooseRegister(session, key);
  };
  return (
    <>
      <ToolChip
        data-testid="tone-chip"
        title={t('composer.toneTitle')}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
      >
        {t('composer.toneIs', { label: shown.label })} <ChevronDown size="1em" aria-hidden />
      </ToolChip>
      {open && (
        <Sheet label={t('composer.tone')} className="room-sheet" onClose={close}>
          <p className="hint">{t('composer.toneNote')}</p>
          <div className="choice-menu" role="menu" aria-label={t('composer.tone')}>
            {intents.map(({ key, label }) => (
              <MenuItem key={key} chosen={key === tone} data-testid={`tone-${key}`} onClick={() => pick(key)}>
                {label}
              </MenuItem>
            ))}
          </div>
        </Sheet>
      )}
    </>
  );
}

interface Person {
  id: Id;
  name: string;
}

interface SendThroughSheetProps {
  session: string;
  server: string;
  person: Person;
  /** The person's networks, which may still be loading. */
  networks: ReturnType<typeof useTextWays>;
  onClose: () => void;
}

/**
 * Lists the person's networks and moves the unsent message to the picked one. The list appears
 * once `ways` is there; until then the load state stands in its place.
 */
function SendThroughSheet({ session, server, person, networks, onClose }: SendThroughSheetProps) {
  const t = useTranslate();
  // Belongs to the latest pick and is null before the first one. It links the sheet's lifetime to
  // the asynchronous work in `carry`.
  const picked = useRef<AbortController>(null);
  // The ref is read when the cleanup runs, not when the effect is set up, so unmounting aborts the
  // controller that is current at that time.
  useEffect(() => () => picked.current?.abort(), []);
  /** What stands in the box is to be sent the new way, unless the user has closed the sheet meanwhile. */
  const carry = async (to: string) => {
    // Kept in a local so that the check after the file copy tests the same signal as this one,
    // even if the ref has changed by then.
    const signal = picked.current?.signal;
    signal?.throwIfAborted();
    const { text, replyTo } = boxOf(session).message();
    // Blank text ends the carrying here, even if a reply target is set.
    if (!text.trim()) return;
    await sendAside(session, { text, replyTo }, async () => {
      // The copy returns the text to use in the new thread, and that text, not the original, goes
      // into its box. The reply target is not put there.
      const carried = await carryFilesToThread(text, to, () => {});
      // Copying takes time, in which the sheet may have been closed. Throwing before `put` leaves
      // the new thread's box unfilled.
      signal?.throwIfAborted();
      boxOf(to).put({ text: carried });
      openWhenShown(to);
    });
  };
  const { open, starting } = useOpenTextWay(person, { replace: true, server, carry });
  const heading = t('composer.sendThroughTo', { name: person.name });
  // The way being started shows its progress first. Otherwise a way with a room shows its plain
  // detail, and one without a room is worded as a new chat.
  const hintOf = (way: TextOption) => {
    if (starting.running === textWayKey(way)) return t('composer.sendThroughStarting');
    return way.room ? way.detail : t('composer.sendThroughNew', { detail: way.detail });
  };
  const pick = (way: TextOption) => {
    // The room's own network needs no move. For others the sheet is left open here, because
    // closing it would abort the carrying.
    if (way.room === session) return onClose();
    // Must be set before `open`, so that `carry` finds a signal to check.
    picked.current = new AbortController();
    open(way);
  };
  const { ways, load } = networks;
  return (
    <Sheet label={t('composer.sendThrough')} className="room-sheet" title={heading} onClose={onClose}>
      <ActionNote of={starting} />
      <LoadState of={load} />
      {ways && (
        <div className="choice-menu" role="menu" aria-label={heading} data-testid="send-through-list">
          {ways.services.map((way) => (
            <MenuItem
              key={textWayKey(way)}
              chosen={way.room === session}
              disabled={!canUseWay(way, ways)}
              waits={starting.busy}
              onClick={() => pick(way)}
            >
              <RowText label={way.name} hint={hintOf(way)} />
            </MenuItem>
          ))}
        </div>
      )}
      {ways && !ways.can_start && ways.why && <p className="hint">{ways.why}</p>}
    </Sheet>
  );
}

interface SendThroughChipProps {
  session: string;
  person: Person | null;
  network: string;
}

/** Names the network that a room's messages go out on, and leads to the person's other networks. */
function SendThroughChip({ session, person, network }: SendThroughChipProps) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const server = usePageServer();
  // Called even without a network, with null for the person, so that the hook order stays the same
  // across the early return below.
  const networks = useTextWays(network ? person : null, server);
  if (!network) return null;
  const label = t('composer.sendThroughIs', { network });
  // True if the networks are gone or every service leads to this very room. A service without a
  // room makes it false, an empty list makes it true, and while the list loads it is undefined, so
  // the chip stays a button.
  const isOnlyWay = networks.isGone || networks.ways?.services.every(({ room }) => room === session);
  // `!open` keeps an open sheet mounted when the list turns out to hold no other way; swapping in
  // the plain label would unmount it and abort a running carry.
  if (!person || (isOnlyWay && !open)) {
    return (
      <span
        className="tool-chip only-way"
        data-testid="send-through-chip"
        title={t('composer.sendThroughOnly', { network })}
      >
        {label}
      </span>
    );
  }
  return (
    <>
      <ToolChip
        data-testid="send-through-chip"
        title={t('composer.sendThroughTitle')}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
      >
        {label} <ChevronDown size="1em" aria-hidden />
      </ToolChip>
      {open && <SendThroughSheet {...{ session, server, person, networks }} onClose={() => setOpen(false)} />}
    </>
  );
}

/** `when` is the text of a pending reminder. */
function RemindChip({ when, onOpen }: { when: string | null; onOpen: () => void }) {
  // Null alone means that no reminder is pending: it turns the chip off and brings the default
  // wording.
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
  // A reminder that is already due counts as none, so the chip offers to set one again.
  const reminder = isReminderDue(session, row?.remind) ? null : reminderOf(session, row?.remind);
  const contact = row?.contact;
  // Null for a room without a linked contact, which makes the network chip a plain label. An empty
  // network name, passed below when the row has none, hides that chip.
  const person = contact ? { id: contact.id, name: contact.name ?? '' } : null;
  return (
    <>
      <ToneChip session={session} />
      <SendThroughChip session={session} person={person} network={row?.network?.name ?? ''} />
      <RemindChip
        when={reminder && backMarkLabel(t, reminder)}
        onOpen={() => openSheet({ name: 'action', action: 'remind' })}
      />
      <ReadReceiptsChip />
    </>
  );
}
