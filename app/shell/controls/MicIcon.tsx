import { Mic } from 'lucide-react';

/** The microphone on every key that takes the user's voice. */
export const MicIcon = () => <Mic width="1.25em" height="1.25em" strokeWidth={2} aria-hidden="true" />;
