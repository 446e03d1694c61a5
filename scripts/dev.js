// The page with hot reload, and a stand-in for the user's server with sample conversations.
import { parseArgs } from 'node:util';
import { createServer } from 'vite';

const { values } = parseArgs({ options: { port: { type: 'string', default: '5173' } } });

const page = await createServer({ server: { port: Number(values.port) } });
await page.listen();
const { sampleServer } = await page.ssrLoadModule('/tests/server/samples.ts');
const server = await sampleServer().start();

page.printUrls();
const pairing = new URLSearchParams({ server: server.base, code: server.code });
console.log(`\n  To pair with the sample server:\n  ${page.resolvedUrls?.local[0]}pairing?${pairing}\n`);
