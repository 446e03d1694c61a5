import type { ComponentProps, ReactNode } from 'react';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import './menuItem.css';

interface MenuItemProps extends ButtonProps {
  /** Given for a choice among others: whether this one is in force. */
  chosen?: boolean;
}

/** One line of a menu. */
export function MenuItem({ chosen, className = '', children, ...rest }: MenuItemProps) {
  const isChoice = chosen !== undefined;
  const role = isChoice ? { role: 'menuitemradio', 'aria-checked': chosen } : { role: 'menuitem' };
  return (
    <Button className={`menu-item ${chosen ? 'on' : ''} ${className}`.trim()} {...role} {...rest}>
      {isChoice && (
        <span className="menu-mark" aria-hidden="true">
          {chosen && '✓'}
        </span>
      )}
      {children}
    </Button>
  );
}

/** A titled part of a menu. */
export function MenuPart({ title, scrolls, children }: { title: TextKey; scrolls?: boolean; children: ReactNode }) {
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

export const MenuCheck = (props: ComponentProps<typeof MenuItem>) => <MenuItem role="menuitemcheckbox" {...props} />;

interface MenuRadiosProps<Value> {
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

interface MenuChoicesProps<Value extends string> {
  /** Every value that can be chosen, in the order in which they stand. */
  labels: Record<Value, TextKey>;
  value: Value;
  onChoose: (value: Value) => void;
}

/** `MenuRadios` for values whose labels are texts of the app. */
export function MenuChoices<Value extends string>({ labels, ...rest }: MenuChoicesProps<Value>) {
  const t = useTranslate();
  const options = (Object.keys(labels) as Value[]).map((value): [Value, string] => [value, t(labels[value])]);
  return <MenuRadios options={options} {...rest} />;
}

interface MenuChecksProps<Value extends string> {
  options: readonly Value[];
  labels: Record<Value, TextKey>;
  values: Value[];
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
