/*
 * Offers a menu item whose icon and label follow the result of copying: idle, copied or failed.
 * Only success starts the timer that calls `onDone`; after a failure the item stays and can be
 * clicked again.
 */
import { Check, Link, TriangleAlert } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { threadLink } from '~/core/links/shareableLink';
import { useTranslate } from '~/i18n/runtime';
import { copyText } from '~/lib/dom/copyText';
import { MenuItem } from '~/shell/overlay/MenuItem';

const doneAfterMs = 700;

const looks = {
  idle: { Icon: Link, label: 'thread.copyLink' },
  copied: { Icon: Check, label: 'thread.linkCopied' },
  failed: { Icon: TriangleAlert, label: 'thread.copyFailed' },
} as const;

/** Copies a thread's link. It says so for a moment before it calls `onDone`. */
export function CopyLinkItem({ session, onDone }: { session: string; onDone: () => void }) {
  const t = useTranslate();
  const [state, setState] = useState<keyof typeof looks>('idle');
  // Calls the latest `onDone` without making it a dependency, so a new callback from the parent
  // does not restart the timer.
  const finish = useEffectEvent(onDone);
  useEffect(() => {
    if (state !== 'copied') return;
    const timer = setTimeout(() => finish(), doneAfterMs);
    // Unmounting within the 700 ms cancels the call to `onDone`.
    return () => clearTimeout(timer);
  }, [state]);

  const copy = async () => setState((await copyText(await threadLink(session))) ? 'copied' : 'failed');
  const { Icon, label } = looks[state];
  return (
    <MenuItem onClick={copy}>
      <Icon size="1.1em" aria-hidden />
      <span aria-live="polite">{t(label)}</span>
    </MenuItem>
  );
}
