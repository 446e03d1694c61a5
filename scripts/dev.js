// The page with hot reload, and a stand-in for the user's server with sample conversations.
import { parseArgs } from 'node:util';
import { createServer } from 'vite';

const { values } = parseArgs({ options: { port: { type: 'string', default: '5173' } } });

const page = await createServer({ server: { port: Number(values.port) } });
await page.listen();
const { sampleServer } = await page.ssrLoadModule('/tests/server/samples.ts');
const { openSwitches } = await page.ssrLoadModule('/tests/server/switches.ts');
const server = sampleServer();
// When its ports are taken, any others will do: the link names them.
await server.start().catch(() => server.start(0));
const switches = await openSwitches(server, server.port + 1).catch(() => openSwitches(server));

page.printUrls();
const pairing = new URLSearchParams({ server: server.base, code: server.code });
console.log(`\n  To pair with the sample server:\n  ${page.resolvedUrls?.local[0]}pairing?${pairing}\n`);
console.log(`  To script it (tests/server/switches.ts): ${switches}\n`);
