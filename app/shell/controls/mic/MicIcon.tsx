import { Mic } from 'lucide-react';

/** The microphone icon of all voice input keys. */
export const MicIcon = () => <Mic width="1.25em" height="1.25em" strokeWidth={2} aria-hidden="true" />;
