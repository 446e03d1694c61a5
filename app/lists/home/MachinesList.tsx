/*
 * Lists the watched machines as rows that open into their details. A row's mark depends on where
 * the machine is: a local one gets a ring for its memory, another gets a dot for whether it is
 * online. The judgements about pressure, fill and service state come from machineFacts, and this
 * code turns them into shapes, labels and classes.
 */
import { useState } from 'react';
import type { DashboardHost } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { entryKey } from './dashboardRules';
import {
  formatMegabytes,
  machineFacts,
  memoryFill,
  memoryPressure,
  onlineText,
  pressureLabels,
  serviceLabel,
  serviceState,
} from './machineFacts';
import { LabelledDot, ServerChip } from './rows/rowParts';
import './machines.css';

/**
 * The ring is centred in the 40 by 40 view box. The rotation and the text below repeat the centre
 * as plain numbers, so they have to change along with it.
 */
const circle = { cx: 20, cy: 20, r: 15 };
/**
 * About 94.25 units for radius 15, the full length that the dash pattern is measured against.
 */
const circumference = 2 * Math.PI * circle.r;
/**
 * A pressure listed here shows its sign in the ring in place of the percentage.
 */
const signs: Record<string, string> = { unknown: '–', strained: '!' };

/** How full a machine's memory is, coloured by the pressure. */
function MemoryRing({ host }: { host: DashboardHost }) {
  // An unknown fill counts as 0 so that the sums work, but the pressure decides what is shown:
  // when it is unknown, the label leaves out the figures and the coloured arc isn't drawn.
  const t = useTranslate();
  const pressure = memoryPressure(host);
  const fill = memoryFill(host) ?? 0;
  // Rounded for the label and the text only; the arc uses the exact fill. A fill of 0.456 reads as
  // 46.
  const pct = Math.round(fill * 100);
  const label =
    pressure === 'unknown'
      ? t('home.memoryUnknown')
      : t('home.memoryLabel', {
          pct,
          pressure: t(pressureLabels[pressure]),
          free: formatMegabytes(t, host.mem_available_mb),
          total: formatMegabytes(t, host.mem_total_mb),
        });
  // The dash is as long as the filled part and the gap is a whole circumference, so the pattern
  // can't begin again within the circle. A fill of 0.5 gives a dash of about 47.12. SVG circles
  // start at three o'clock, and the rotation by -90 degrees moves that to the top.
  return (
    <svg
      className={`mem-ring ${pressure}`}
      viewBox="0 0 40 40"
      role="img"
      aria-label={label}
      data-fill={fill.toFixed(2)}
      data-pressure={pressure}
    >
      <title>{label}</title>
      <circle {...circle} className="track" />
      {pressure !== 'unknown' && (
        <circle
          {...circle}
          strokeDasharray={`${fill * circumference} ${circumference}`}
          transform="rotate(-90 20 20)"
        />
      )}
      <text x={20} y={20}>
        {signs[pressure] ?? pct}
      </text>
    </svg>
  );
}

/**
 * The keys have to match what serviceState returns, since its result is used as the index. The
 * constant assertion keeps the literal message keys for the translator.
 */
const stateLabels = { up: 'home.up', down: 'home.down', unknown: 'home.unknown' } as const;
const onlineLabels = { up: 'home.hostOnline', down: 'home.hostOffline', unknown: 'home.hostUnknown' } as const;

/** Whether a service runs; nothing when the machine does not say. */
function ServiceDot({ service, fallback }: { service: DashboardHost['shell']; fallback: string }) {
  const t = useTranslate();
  // Covers both a missing service and one without a state. A service that reports false still gets
  // its dot.
  if (service?.active === undefined) return null;
  const state = serviceState(service.active);
  const label = serviceLabel(service.service, fallback);
  const text = t('home.serviceState', { label, state: t(stateLabels[state]) });
  return (
    <span className="machine-service" role="img" aria-label={text} title={text}>
      <span className={`dot svc-dot ${state}`} />
      {label}
    </span>
  );
}

/**
 * The row keeps no state of its own; the list decides whether it is open.
 */
interface MachineRowProps {
  host: DashboardHost;
  now: number;
  open: boolean;
  onToggle: () => void;
}

function MachineRow({ host, now, open, onToggle }: MachineRowProps) {
  const t = useTranslate();
  const { name, role, local, sessions } = host;
  const online = serviceState(host.online);
  // The 0 only completes the label. The badge is left out when the count is undefined, but a real
  // count of 0 is shown.
  const sessionsLabel = t('home.openSessions', { count: sessions ?? 0 });
  // Only machines that aren't local get the online text at the end, in line with the dot that they
  // have as their mark.
  return (
    <li className="machine" data-host={name}>
      <button type="button" className="machine-row" aria-expanded={open} onClick={onToggle}>
        <span className="machine-mark">
          {local ? (
            <MemoryRing host={host} />
          ) : (
            <LabelledDot className={`svc-dot ${online}`} label={t(onlineLabels[online], { name })} />
          )}
        </span>
        <span className="machine-name">
          <span className="dash-title">{name}</span> {role && <small>{role}</small>} <ServerChip server={host.server} />
        </span>
        <span className="machine-end">
          {sessions !== undefined && (
            <span className="dash-count" role="img" aria-label={sessionsLabel} title={sessionsLabel}>
              {sessions}
            </span>
          )}
          <ServiceDot service={host.shell} fallback="Shell" />
          <ServiceDot service={host.sessiond} fallback="sessiond" />
          {!local && <span>{onlineText(t, host, now, 'home.offlineSeen')}</span>}
        </span>
      </button>
      {open && (
        <dl className="machine-facts">
          {machineFacts(t, host, now).map(({ term, value, strained }) => (
            <div key={term}>
              <dt>{term}</dt>
              <dd className={strained ? 'strained' : undefined}>{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </li>
  );
}

/** The machines that the servers watch. One at a time opens into its details. */
export function MachinesList({ hosts, now }: { hosts: DashboardHost[]; now: number }) {
  const [opened, setOpened] = useState<string>();
  return (
    <ul className="dash-list">
      {hosts.map((host) => (
        <MachineRow
          key={entryKey({ server: host.server, id: host.name })}
          host={host}
          now={now}
          open={opened === host.name}
          onToggle={() => setOpened(opened === host.name ? undefined : host.name)}
        />
      ))}
    </ul>
  );
}
