import { useState } from 'react';
import { storedServerBase } from '~/core/pairing/serverBase';
import { useAction } from '~/lib/async/useAction';
import { requestOrder } from '~/settings/requestOrder';
import type { Edits } from '~/settings/you/personalValues';

/** What the user has typed or begun in a section. It lasts as long as the page, also while another group shows. */
export function usePageState() {
  return {
    typedAddress: useState(storedServerBase),
    tipsWereReset: useState(false),
    catchUp: useAction(),
    /** The name of the assistant for which the connector link was copied. */
    copiedFor: useState<string>(),
    personalEdits: useState<Edits>({}),
    personalOrder: useState(requestOrder)[0],
    /** The address pasted for the speaker's sign-in; undefined until one has been started. */
    speakerAddress: useState<string>(),
  };
}

export type PageState = ReturnType<typeof usePageState>;
