/*
 * Offers a chip with the current tone of a room and a sheet to pick another. The choice is stored
 * per session through the registers module and read back from its hook, so the component itself
 * keeps just the open state of the sheet.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { ToolChip } from '~/composer/tools/ToolChip';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { chooseRegister, plainRegister, useTidyIntents } from '~/speech/tidy/registers';
import { useTidyOfferOn } from '~/speech/tidy/tidyOffer';

/** Chooses the tone in which a room's messages are tidied. */
export function ToneChip({ session }: { session: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const { intents, last } = useTidyIntents(useTidyOfferOn(), session);
  const tone = last || plainRegister;
  // If the stored key is not on offer, the first tone lends the chip its label, but the list marks
  // nothing, since it compares with `tone`. An empty list hides the chip.
  const shown = intents.find(({ key }) => key === tone) ?? intents[0];
  if (!shown) return null;

  const close = () => setOpen(false);
  // Closes the sheet first, then records the key for this session, even when the tone picked is
  // the current one.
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
