/*
 * Renders grouped device rows as foldable sections. The caller decides which groups are open and
 * passes in the function that draws a row. A click on a heading only toggles the group's id in the
 * foldedGroups store, so the caller has to read that store and hand down a new unfolded list
 * before anything moves.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { toggled } from '~/lib/data/lists';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { foldedGroups } from './model/deviceView';
import type { DeviceGroup } from './model/groupDevices';

interface DeviceGroupsProps {
  groups: DeviceGroup[];
  unfolded: DeviceGroup[];
  children: (device: DeviceEntry) => ReactNode;
}

/** The groups of the list. If there are several, each has a heading that folds it. */
export const DeviceGroups = ({ groups, unfolded, children: renderRow }: DeviceGroupsProps) =>
  groups.map((group) => {
    // Compares by object identity, so unfolded must hold the same objects as groups, not copies of
    // them.
    const open = unfolded.includes(group);
    const Chevron = open ? ChevronDown : ChevronRight;
    const fold = () => foldedGroups.set((ids) => toggled(ids, group.id));
    return (
      <div key={group.id} className="device-group">
        {groups.length > 1 && (
          <h2>
            <button type="button" aria-expanded={open} onClick={fold}>
              {group.label} <span className="device-count">{group.rows.length}</span>
              <Chevron size="1.2em" aria-hidden />
            </button>
          </h2>
        )}
        {open && (
          <Section>
            <List>{group.rows.map(renderRow)}</List>
          </Section>
        )}
      </div>
    );
  });
