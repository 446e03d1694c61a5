/*
 * Builds the sections and selectable lines of a menu on top of MenuItem. Nothing here keeps a
 * choice: the lines show what the caller passes in and report clicks through callbacks, so a mark
 * moves only when the caller renders again with new values.
 */
import type { ComponentProps, ReactNode } from 'react';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { MenuItem } from './MenuItem';
import './menuLines.css';

/** A titled part of a menu. */
export function MenuPart({ title, scrolls, children }: { title: TextKey; scrolls?: boolean; children: ReactNode }) {
  // Names the fieldset for screen readers; the visible heading is hidden from them so that it
  // isn't read twice.
  const label = useTranslate()(title);
  return (
    <fieldset className="menu-part" aria-label={label}>
      <p className="menu-head" aria-hidden>
        {label}
      </p>
      {scrolls ? <div className="menu-scroll">{children}</div> : children}
    </fieldset>
  );
}

/**
 * MenuItem spreads the rest after its own role, so this role wins, while aria-checked still comes
 * from chosen.
 */
export const MenuCheck = (props: ComponentProps<typeof MenuItem>) => <MenuItem role="menuitemcheckbox" {...props} />;

interface MenuRadiosProps<Value> {
  /**
   * Values must differ, since they become keys; null and 'null' may stand together, as
   * JSON.stringify quotes only the string.
   */
  options: [value: Value, label: string][];
  value: Value;
  onChoose: (value: Value) => void;
}

/** Lines of which one is chosen. */
export const MenuRadios = <Value extends string | null>({ options, value, onChoose }: MenuRadiosProps<Value>) =>
  options.map(([one, label]) => (
    <MenuItem key={JSON.stringify(one)} chosen={one === value} onClick={() => onChoose(one)}>
      {label}
    </MenuItem>
  ));

interface MenuChecksProps<Value extends string> {
  options: readonly Value[];
  labels: Record<Value, TextKey>;
  values: Value[];
  /**
   * Gets the whole new list, not just the line that was pressed.
   */
  onChange: (values: Value[]) => void;
}

/** Lines of which any number are ticked. */
export function MenuChecks<Value extends string>({ options, labels, values, onChange }: MenuChecksProps<Value>) {
  const t = useTranslate();
  return options.map((one) => (
    <MenuCheck key={one} chosen={values.includes(one)} onClick={() => onChange(toggled(values, one))}>
      {t(labels[one])}
    </MenuCheck>
  ));
}
