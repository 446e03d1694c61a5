import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';

const hashOf = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`;

/** Servers and the media that they name can live at any address. */
const policyFor = (inlineScripts: string[]) =>
  [
    "default-src 'none'",
    `script-src 'self' ${inlineScripts.map(hashOf).join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob: https: http:",
    "media-src 'self' data: blob: https: http:",
    "connect-src 'self' data: blob: https: http:",
    'frame-src https: http:',
    "worker-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');

/**
 * The phone shell may add its bridge as an inline script, which the policy would stop, so only browsers get it. It holds
 * from this script on, which therefore needs no hash.
 */
const policyScript = (policy: string) => `if (!window.androidBridge) {
  const content = ${JSON.stringify(policy)};
  document.head.append(Object.assign(document.createElement('meta'), { httpEquiv: 'Content-Security-Policy', content }));
}`;

/** Lets the built page run its own scripts and no others. */
export const contentPolicy = (): Plugin => ({
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
        ([, script = '']) => script,
      );
      // The encoding must stand within the page's first kilobyte.
      return html.replace(
        /<meta charset[^>]*>/,
        (charset) => `${charset}\n    <script>${policyScript(policyFor(inline))}</script>`,
      );
    },
  },
});
