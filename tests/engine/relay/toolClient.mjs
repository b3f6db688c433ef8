// Greets the relay at the given address with the given key, and prints what tools it offers and what one answers.
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';

const [address, key] = process.argv.slice(2);
const client = new Client({ name: 'test', version: '1' });
await client.connect(
  new StreamableHTTPClientTransport(new URL(address), {
    requestInit: { headers: { Authorization: `Bearer ${key}` } },
  }),
);
const { tools } = await client.listTools();
const answer = await client.callTool({ name: tools[0].name, arguments: { query: 'owls' } });
console.log(JSON.stringify({ server: client.getServerVersion().name, tools: tools.map((tool) => tool.name), answer }));
await client.close();
