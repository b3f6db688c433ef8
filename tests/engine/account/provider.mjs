// An OpenID provider whose user agrees at once, or declines when the client is "declined". Prints its address, and ends
// when its standard input closes.

import { createServer } from 'node:http';
import Provider from 'oidc-provider';

const server = createServer();
await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve));
const address = `http://127.0.0.1:${server.address().port}`;

// It advises against the settings that suit a test, and on the standard output too.
console.info = console.warn = () => {};
const provider = new Provider(address, {
  clients: ['brindlark', 'declined'].map((client_id) => ({
    client_id,
    application_type: 'native',
    token_endpoint_auth_method: 'none',
    redirect_uris: ['http://127.0.0.1/'],
  })),
  routes: { authorization: '/o/oauth2/v2/auth' },
  pkce: { required: () => true },
  // Those pages fetch a font from the network.
  features: { devInteractions: { enabled: false } },
});

async function answerOfUser({ params }) {
  if (params.client_id === 'declined') return { error: 'access_denied' };
  const grant = new provider.Grant({ accountId: 'ada', clientId: params.client_id });
  grant.addOIDCScope('openid');
  return { login: { accountId: 'ada' }, consent: { grantId: await grant.save() } };
}

const serve = provider.callback();
server.on('request', async (request, response) => {
  if (!request.url.startsWith('/interaction/')) return serve(request, response);
  const answer = await answerOfUser(await provider.interactionDetails(request, response));
  await provider.interactionFinished(request, response, answer);
});

console.log(address);
process.stdin.on('end', process.exit).resume();
