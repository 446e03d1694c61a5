import { CircleAlert, CircleCheck, CircleDashed } from 'lucide-react';
import type { Health } from './harnessRules';

const icons = { ok: CircleCheck, missing: CircleAlert, unknown: CircleDashed };

/** A row's state at a glance; the row's text says the same. Without a state it only keeps the rows aligned. */
export function HealthMark({ health }: { health?: Health }) {
  const Icon = icons[health ?? 'unknown'];
  return <Icon className={`health-mark ${health ?? 'none'}`} aria-hidden />;
}
