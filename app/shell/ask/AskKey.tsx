/*
 * Renders an icon key that gathers the page's context and a screenshot, then opens a new
 * conversation with both. The order matters: context and picture must be taken while the page is
 * still shown.
 */
import { MessageCircleQuestionMark } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { currentPageContext } from './pageInView';
import { takePageShot } from './pageShot';

/** Starts a conversation about the current page, with a screenshot of it. */
export function AskKey() {
  const t = useTranslate();
  const navigate = useNavigate();
  const [busy, setBusy] = useState(false);
  const ask = async () => {
    setBusy(true);
    const about = currentPageContext();
    // A failed screenshot does not hold up the conversation, which then starts without one.
    const shot = await takePageShot().catch(() => undefined);
    setBusy(false);
    // Only the picture's id travels in the navigation state; the picture itself stays with the
    // screenshot module.
    void navigate('/new', { state: { about, shot: shot?.id } });
  };
  return (
    <Key
      look="icon"
      className="ask-key"
      busy={busy}
      aria-label={t('ask.key')}
      title={t('ask.key')}
      data-testid="ask-key"
      data-dpad-aside=""
      onClick={ask}
    >
      <MessageCircleQuestionMark size="1em" aria-hidden />
    </Key>
  );
}
