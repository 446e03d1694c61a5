import type { KeyboardEvent, ReactNode } from 'react';
import { ScrollStrip } from './ScrollStrip';

interface TabsProps<Value> {
  /** What a screen reader calls the tab list. */
  label: string;
  value: Value | undefined;
  tabs: readonly { value: Value; label: ReactNode; count?: number; testId?: string }[];
  onChange: (value: Value) => void;
}

/** Arrows, Home and End move the focus; Enter or Space selects, since a tab may have to load its content. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('button')];
  const at = tabs.indexOf(event.target as HTMLElement);
  const targets: Record<string, number> = { ArrowLeft: at - 1, ArrowRight: at + 1, Home: 0, End: tabs.length - 1 };
  const next = tabs[targets[event.key] ?? -1];
  if (!next || event.altKey || event.metaKey) return;
  event.preventDefault();
  event.stopPropagation();
  next.focus();
}

/** A row of tabs that scrolls when they do not fit. The caller draws the selected tab's content below it. */
export function Tabs<Value extends string>({ label, value, tabs, onChange }: TabsProps<Value>) {
  const tabStop = tabs.find((tab) => tab.value === value) ?? tabs[0];
  return (
    <ScrollStrip chosen={value}>
      <div className="ui-tabs" role="tablist" aria-label={label} onKeyDown={moveFocus}>
        {tabs.map((tab) => (
          <button
            key={tab.value}
            type="button"
            role="tab"
            aria-selected={tab.value === value}
            tabIndex={tab === tabStop ? 0 : -1}
            data-testid={tab.testId}
            onClick={() => onChange(tab.value)}
          >
            {tab.label} {tab.count ? <span className="ui-tab-count">{tab.count}</span> : null}
          </button>
        ))}
      </div>
    </ScrollStrip>
  );
}
