/*
 * Draws a table of which chat actions travel between the app and each network, and in which
 * direction. The networks come from the server's settings and the directions from the companion;
 * the two are matched by id, and a network without a match gets no row. Pressing a network's logo
 * selects it and shows its name below the table, with a detail on marking as unread where that
 * differs from reading. A legend explains the marks.
 */
import { useState } from 'react';
import { loadNetworkCaps, type NetworkCaps } from '~/core/phone/companion/networkCaps';
import { networkName } from '~/core/phone/companion/status';
import { NetworkLogo } from '~/devices/bridges/NetworkLogo';
import { Fold } from '~/devices/Fold';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { ShareGlyph, ShareMark, shareHowLabels } from '~/sessions/menu/ShareMark';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';

/**
 * The order is tied to the translated legend, whose parts are matched to these by position.
 * Reordering one without the other would put marks beside the wrong words.
 */
const shareDirections = ['both', 'to_network', 'from_network', 'none'] as const;

/**
 * `short` heads the column, in a header that is hidden from screen readers. They get `label` in
 * each cell instead, so both texts are needed where they differ, as for "unread".
 */
const syncedActions = [
  { id: 'mute', label: 'bridges.shareMute', short: 'bridges.shareMute' },
  { id: 'pin', label: 'bridges.sharePin', short: 'bridges.sharePin' },
  { id: 'archive', label: 'bridges.shareArchive', short: 'bridges.shareArchive' },
  { id: 'unread', label: 'bridges.shareRead', short: 'bridges.shareUnreadShort' },
] as const;

/**
 * Three of the ids are also keys of `caps`; "unread" is not. It takes the direction of reading, or
 * that of marking as unread where `read` is null or undefined: without `read`, a `mark_unread` of
 * 'to_network' gives 'to_network'.
 */
const directionOf = (action: (typeof syncedActions)[number]['id'], caps: NetworkCaps['caps']) =>
  action === 'unread' ? (caps.read ?? caps.mark_unread) : caps[action];

/** Each part of the legend's text begins with an arrow, which gives way to the mark that the grid uses. */
function Legend() {
  // The part at index 2 gets the mark for 'from_network'. A part beyond the four directions falls
  // back to the mark for 'none'.
  const parts = useTranslate()('bridges.shareLegend').split(' · ');
  return (
    <ul className="sync-legend hint">
      {parts.map((part, index) => (
        <li key={part}>
          <ShareGlyph how={shareDirections[index] ?? 'none'} /> {part.replace(/^\S+\s+/, '')}
        </li>
      ))}
    </ul>
  );
}

function Grid({ networks }: { networks: NetworkCaps[] }) {
  const t = useTranslate();
  // Holds the id and not the row, so new rows bring fresh details. If the network is gone from
  // them, the lookup finds nothing and the note disappears.
  const [selectedId, select] = useState<string>();
  const selected = networks.find(({ id }) => id === selectedId);
  // When `read` is set, the column shows that direction and `mark_unread` would go unseen, so it
  // is spelled out here. Without `read`, the cell already shows `mark_unread`.
  const unreadDetail =
    selected?.caps.read &&
    t('bridges.markUnreadDetail', { how: t(shareHowLabels[selected.caps.mark_unread], { network: selected.name }) });
  return (
    <>
      <table className="sync-grid">
        <thead aria-hidden>
          <tr>
            <td />
            {syncedActions.map(({ id, short }) => (
              <td key={id}>{t(short)}</td>
            ))}
          </tr>
        </thead>
        <tbody>
          {networks.map(({ id, name, caps }) => (
            <tr key={id}>
              <th scope="row">
                <Key
                  look="icon"
                  aria-pressed={id === selectedId}
                  onClick={() => select(id === selectedId ? undefined : id)}
                >
                  <NetworkLogo id={id} name={name} />
                </Key>
              </th>
              {syncedActions.map((action) => (
                <td key={action.id}>
                  <span className="visually-hidden">{t(action.label)} </span>
                  <ShareMark how={directionOf(action.id, caps)} network={name} markOnly />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {selected && <Note>{dotted(selected.name, unreadDetail)}</Note>}
      <Legend />
    </>
  );
}

/** How muting, pinning, archiving and reading travel between the app and each network. It only reports. */
export function SyncGrid({ networks }: { networks: { id: string; name: string }[] }) {
  const t = useTranslate();
  const known = useLoad('caps', loadNetworkCaps).data;
  // An empty array drops the network from the flattened result. Until the directions have loaded
  // this happens to every network, and the table stays out. An empty name is replaced by the one
  // known for the id.
  const rows = networks.flatMap(({ id, name }) => {
    const caps = known?.find((network) => network.id === id)?.caps;
    return caps ? { id, name: name || networkName(id), caps } : [];
  });
  return (
    <div className="phone-part divided">
      <h3>{t('bridges.applyTitle')}</h3>
      <p className="hint">{t('bridges.applyShort')}</p>
      <Fold title={t('bridges.howItWorks')}>
        <p className="hint">{t('bridges.applyNote')}</p>
      </Fold>
      {rows.length > 0 && <Grid networks={rows} />}
    </div>
  );
}
