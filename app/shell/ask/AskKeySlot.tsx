import { MessageCircleQuestionMark } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocation } from 'react-router';
import { newChatPath } from '~/core/net/links/newChatPath';
import { useTranslate } from '~/i18n/runtime';
import { oncePerFrame } from '~/lib/dom/layout';
import { useFollow } from '~/shell/notices/useFollow';
import { pageSelector } from '~/shell/pageSelectors';
import { Key } from '~/shell/ui/Key';
import { currentPageContext, serverInView } from './pageInView';
import { takePageShot } from './pageShot';
import './ask.css';

/** Inserts the slot into the visible header, before its trailing elements. */
function place(slot: Element): void {
  const bar = [...document.querySelectorAll(pageSelector.askKeyHeader)].find(
    (header) => header.getClientRects().length > 0,
  );
  if (!bar) {
    slot.remove();
    return;
  }
  const next = [...bar.children].find((child) => child.matches(pageSelector.headerEnd)) ?? null;
  // Inserting it again would trigger the mutation observer in an endless loop.
  if (slot.parentElement !== bar || slot.nextElementSibling !== next) bar.insertBefore(slot, next);
}

/** Keeps the slot in the header as pages change. Returns a function that removes it. */
function placeInHeader(slot: Element): () => void {
  const stopped = new AbortController();
  const page = new MutationObserver(oncePerFrame(() => place(slot), stopped.signal));
  page.observe(document.body, { childList: true, subtree: true });
  place(slot);
  return () => {
    stopped.abort();
    page.disconnect();
    slot.remove();
  };
}

/** Starts a conversation about the current page, with a screenshot of it. */
function AskKey() {
  const t = useTranslate();
  const follow = useFollow();
  const [busy, setBusy] = useState(false);
  const ask = async () => {
    setBusy(true);
    const followed = follow();
    const about = currentPageContext();
    const path = newChatPath({ server: serverInView() });
    const shot = await takePageShot().catch(() => undefined);
    setBusy(false);
    followed.goTo({ path, state: { about, shot: shot?.id } });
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

/** Pages without the ask key: conversations, and pages that start one or pair a server. */
const withoutKey = /^\/(t\/.*|new|share|pairing|welcome)$/;

function newSlot(): HTMLElement {
  const slot = document.createElement('span');
  slot.className = 'ask-slot';
  return slot;
}

function PlacedKey() {
  const [slot] = useState(newSlot);
  useLayoutEffect(() => placeInHeader(slot), [slot]);
  return createPortal(<AskKey />, slot);
}

/** Adds the "ask about this page" key to each page's header. */
export function AskKeySlot() {
  const { pathname } = useLocation();
  return !withoutKey.test(pathname) && <PlacedKey />;
}
