import { Mark } from './Mark.tsx';
import { Wordmark } from './Wordmark.tsx';

/** What the page shows from the first paint until the app has started. */
export const BootScreen = () => (
  <div className="boot">
    <span className="wordmark">
      <Mark size={144} bare />
      <Wordmark />
    </span>
  </div>
);
