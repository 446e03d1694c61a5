/*
 * Holds the scripts that sign-ins follow, each with a name, a description and its steps in order.
 * `BridgeState` shows one step at a time and moves on through the list. All sign-ins share these
 * objects, so a running one must not change them: it keeps just its own position and adds the step
 * and transaction ids to a copy.
 */
import type { Json } from '../../http/answers';

/** One step of a sign-in. A step with `waits` ends by itself, as if the user had done their part elsewhere. */
export interface ScriptedStep {
  /**
   * Its `type` also names the key that holds the details, such as `user_input` or `cookies`.
   */
  step: Json;
  /**
   * Makes the sign-in report `waiting` instead of `step`.
   */
  waits?: boolean;
  /**
   * Sent beside the step, not inside it.
   */
  open_url?: string;
}

/**
 * Leaves out `waits`, so no timer moves it on. The phone flow has two of these: values for
 * `login-1-0` lead to the question for the code, and values for `login-1-1` complete the sign-in.
 */
const ask = (instructions: string, ...fields: Json[]): ScriptedStep => ({
  step: { type: 'user_input', instructions, user_input: { fields } },
});

/**
 * `data` is the content itself: the link inside a QR code, a code to type, or an emoji.
 */
const show = (instructions: string, type: string, data: string): ScriptedStep => ({
  step: { type: 'display_and_wait', instructions, display_and_wait: { type, data } },
  waits: true,
});

/**
 * One name serves as both the field's id and the cookie to read.
 */
const cookie = (name: string) => ({ id: name, required: true, sources: [{ type: 'cookie', name }] });

/** The ways to sign in that the stand-in knows, by flow id. */
export const loginFlows: Record<string, { name: string; description: string; steps: ScriptedStep[] }> = {
  qr: {
    name: 'QR code',
    description: 'Scan a code with the app on your phone',
    steps: [
      show(
        'On your phone, open Settings → Linked devices and scan this code.',
        'qr',
        'link://device?id=7fQ2mXc91LbT&key=BWd0c2Vh',
      ),
    ],
  },
  phone: {
    name: 'Phone number',
    description: 'Get a code by text message',
    steps: [
      ask('Enter the number of your account.', { id: 'phone', type: 'phone_number', name: 'Phone number' }),
      ask('A code was sent to your phone.', { id: 'code', type: '2fa_code', name: 'Code', pattern: '[0-9]{5,6}' }),
    ],
  },
  password: {
    name: 'Password',
    description: 'Your email address and password',
    steps: [
      ask(
        'Forgot it? Reset it at https://accounts.example.org/reset.',
        { id: 'email', type: 'email', name: 'Email' },
        { id: 'password', type: 'password', name: 'Password' },
      ),
    ],
  },
  cookies: {
    name: 'Website',
    description: 'Sign in on the network’s own page',
    steps: [
      {
        step: {
          type: 'cookies',
          instructions: 'Sign in as you usually do.',
          cookies: { url: 'https://chat.example.org/login', fields: [cookie('user'), cookie('session')] },
        },
      },
    ],
  },
  link: {
    name: 'Device code',
    description: 'Enter a code on the network’s page',
    steps: [
      {
        ...show('Open https://accounts.example.org/device and enter this code.', 'code', 'H7KD-92QX'),
        open_url: 'https://accounts.example.org/device',
      },
    ],
  },
  emoji: {
    name: 'Emoji',
    description: 'Tap the matching emoji on your phone',
    steps: [show('Tap this emoji on your phone.', 'emoji', '🦭')],
  },
};
