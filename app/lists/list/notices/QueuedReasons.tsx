import { SlotHolders } from '~/sessions/slots/SlotHolders';
import { useSlots } from '~/sessions/slots/useSlots';

/** The threads that hold the run slots for which the queued ones wait. */
export function QueuedReasons() {
  const slots = useSlots();
  if (!slots?.holders.length) return null;
  return (
    <div className="queued-reasons" data-testid="queued-reasons">
      <SlotHolders slots={slots} />
    </div>
  );
}
