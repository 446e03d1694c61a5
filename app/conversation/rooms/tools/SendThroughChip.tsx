/*
 * Shows the network a room uses, as a plain label or as a button that opens a list of the person's
 * other networks. The chip loads the ways and decides between the two forms; the sheet receives
 * the loaded list and opens the picked way. Starting a way is tracked inside the sheet, so its
 * progress and note are visible only while the sheet is open.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { ToolChip } from '~/composer/tools/ToolChip';
import type { TextOption, TextOptions } from '~/core/api/people/contacts';
import { useTranslate } from '~/i18n/runtime';
import { canUseWay, textWayKey, useOpenTextWay, useTextWays } from '~/people/textWays';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { RowText } from '~/shell/ui/rows/RowText';

interface Person {
  id: string;
  name: string;
}

interface SendThroughSheetProps {
  session: string;
  person: Person;
  /**
   * Already loaded: the chip does not offer the sheet before it has the list.
   */
  ways: TextOptions;
  onClose: () => void;
}

function SendThroughSheet({ session, person, ways, onClose }: SendThroughSheetProps) {
  const t = useTranslate();
  const { open, starting } = useOpenTextWay(person, { replace: true });
  const heading = t('composer.sendThroughTo', { name: person.name });
  // `running` holds the key of the way being started, so the progress text appears on that item
  // and the others keep their detail.
  const hintOf = (way: TextOption) => {
    if (starting.running === textWayKey(way)) return t('composer.sendThroughStarting');
    return way.room ? way.detail : t('composer.sendThroughNew', { detail: way.detail });
  };
  // Three cases: the current room just closes the sheet, another existing room closes it and
  // opens, and a way without a room opens with the sheet left up to show the start.
  const pick = (way: TextOption) => {
    if (way.room) onClose();
    if (way.room !== session) open(way);
  };
  return (
    <Sheet label={t('composer.sendThrough')} className="room-sheet" title={heading} onClose={onClose}>
      <ActionNote of={starting} />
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
      {!ways.can_start && ways.why && <p className="hint">{ways.why}</p>}
    </Sheet>
  );
}

interface SendThroughChipProps {
  session: string;
  person: Person | null;
  network: string;
}

/** Names the network that a room's messages go out on, and leads to the person's other networks. */
export function SendThroughChip({ session, person, network }: SendThroughChipProps) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const { ways } = useTextWays(network ? person : null);
  if (!network) return null;
  const label = t('composer.sendThroughIs', { network });
  // A plain label is shown while the list is missing, when it is empty, and when its services all
  // lead to this room. One service with another room, or with none yet, is enough for the button.
  if (!person || !ways?.services.some(({ room }) => room !== session)) {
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
      {open && <SendThroughSheet session={session} person={person} ways={ways} onClose={() => setOpen(false)} />}
    </>
  );
}
