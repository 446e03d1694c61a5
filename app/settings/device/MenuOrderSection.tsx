/*
 * Lets the user reorder the main menu one step at a time and go back to the usual order. The saved
 * order covers hidden sections too, while the rows show only those now in the menu. Each press
 * computes a new order from both lists and saves it.
 */
import { useTranslate } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { useShownSections } from '~/shell/nav/menu/useShownSections';
import { moveMenuSection, saveMenuOrder, useMenuOrder } from '~/shell/nav/menuOrder';
import { menuSectionIds, menuSectionLabels } from '~/shell/nav/sections';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { MoveKeys } from './MoveKeys';

/** The order of the sections in the main menu. */
export function MenuOrderSection() {
  const t = useTranslate();
  const order = useMenuOrder();
  const inMenu = useShownSections();
  // With the order a, b, c and b hidden, the rows are a and c, so the end keys are disabled by
  // what is visible.
  const rows = order.filter((id) => inMenu.includes(id));
  // Compares the whole order, so the reset key can appear for a hidden section that has moved.
  const isUsual = order.every((id, at) => id === menuSectionIds[at]);
  return (
    <Section title={t('settings.menuOrder')} hint={t('settings.menuOrderHint')}>
      <List>
        {rows.map((id) => {
          const name = t(menuSectionLabels[id]);
          return (
            <ListRow
              key={id}
              label={name}
              end={
                <MoveKeys
                  upLabel={t('settings.menuOrderUp', { name })}
                  downLabel={t('settings.menuOrderDown', { name })}
                  first={id === rows[0]}
                  last={id === rows.at(-1)}
                  onMove={(step) => saveMenuOrder(moveMenuSection(order, rows, id, step))}
                />
              }
            />
          );
        })}
      </List>
      {!isUsual && (
        <Stack>
          <Keys>
            <Key onClick={() => saveMenuOrder()}>{t('settings.menuOrderReset')}</Key>
          </Keys>
        </Stack>
      )}
    </Section>
  );
}
