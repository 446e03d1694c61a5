import { call, registerNativePlugin } from './bridge';

const assist = registerNativePlugin<{ share(options: { text: string }): Promise<void> }>('Assist');

/** Offers a text to the phone's other apps; false where the page has to do it itself. */
export const shareText = (text: string): Promise<boolean> =>
  call(false, async () => {
    await assist.share({ text });
    return true;
  });
