import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hideTray, moveTray, onTrayRow, onTrayState, showTray, type TraySource } from '~/core/native/sites/storiesTray';
import { translate, useTranslate } from '~/i18n/runtime';
import { followSlot, slotGeometry, trayHeight } from './slotPlace';
import { reportTint, reportTrayState, takeTintRequest } from './trayReports';

/** Lets the slot take the row's height before its place is reported. */
const tintDelayMs = 1_500;

interface TrayListeners {
  onState: (state: string) => void;
  onRowHeight: (height: number) => void;
}

/** Shows a site's tray over a slot. Returns a function that removes it. */
function runTray(source: TraySource, slot: Element, { onState, onRowHeight }: TrayListeners): () => void {
  const { site } = source;
  const stopped = new AbortController();
  const move = followSlot(slot, stopped.signal);
  let failed = false;
  let tintTimer: ReturnType<typeof setTimeout> | undefined;

  const stopStates = onTrayState((event) => {
    if (event.site !== site) return;
    if (event.state === 'ready') {
      if (event.rowHeight) onRowHeight(event.rowHeight);
      move();
      if (takeTintRequest()) tintTimer = setTimeout(() => reportTint(site, slotGeometry(slot)), tintDelayMs);
    } else {
      failed = true;
      reportTrayState(event);
    }
    onState(event.state);
  });
  const stopRows = onTrayRow((row) => row.site === site && row.height > 0 && onRowHeight(row.height));
  showTray(source, slotGeometry(slot), translate('chats.storiesDone')).catch(
    () => stopped.signal.aborted || onState('error'),
  );

  return () => {
    stopped.abort();
    stopStates();
    stopRows();
    clearTimeout(tintTimer);
    // A page that failed stays loaded, so that "Show what loaded" can reveal it.
    if (!failed) hideTray();
  };
}

interface StoriesSlotProps extends TraySource {
  label: string;
  hidden: boolean;
  state: string;
  onState: (state: string) => void;
}

/** The empty place in the list over which the shell draws a site's row of stories. */
export function StoriesSlot({ site, url, selectors, label, hidden, state, onState }: StoriesSlotProps) {
  const t = useTranslate();
  const slot = useRef<HTMLElement>(null);
  const [rowHeight, setRowHeight] = useState<number>();

  const run = useEffectEvent((element: Element) =>
    runTray({ site, url, selectors }, element, { onState, onRowHeight: setRowHeight }),
  );
  useEffect(() => (slot.current ? run(slot.current) : undefined), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: hiding the slot is what changes its geometry
  useEffect(() => {
    if (slot.current) moveTray(slotGeometry(slot.current));
  }, [hidden]);

  return (
    <section
      ref={slot}
      className="stories-slot"
      style={{ height: trayHeight(state === 'ready' ? rowHeight : undefined) }}
      hidden={hidden}
      aria-label={label}
      data-testid="stories-tray-slot"
      data-site={site}
      data-state={state}
    >
      {state === 'loading' && t('chats.storiesLoading', { site: label })}
    </section>
  );
}
