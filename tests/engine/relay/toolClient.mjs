// Greets the relay at the given address with the given key, calls tools one after the other, a JSON list of
// {name, arguments}, and prints what tools it offers and what they answer.
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';

const [address, key, calls] = process.argv.slice(2);
const client = new Client({ name: 'test', version: '1' });
await client.connect(
  new StreamableHTTPClientTransport(new URL(address), {
    requestInit: { headers: { Authorization: `Bearer ${key}` } },
  }),
);
const { tools } = await client.listTools();
const answers = [];
for (const call of JSON.parse(calls)) answers.push(await client.callTool(call));
console.log(JSON.stringify({ server: client.getServerVersion().name, tools: tools.map((tool) => tool.name), answers }));
await client.close();
