import { createPublicKey, verify } from 'node:crypto';
import { fromHex } from './bytes.mjs';
import { fetchJson } from './fetching.mjs';
import { at, must } from './problems.mjs';

// Our nonce shows that the verdict is new, so a clock that is hours off does no harm.
const clockTolerance = 24 * 3600;

/** Has NVIDIA judge the evidence of a machine's graphics processors, on which the model runs. */
export async function checkGraphics(evidence, nonce, { address }) {
  must(evidence, 'no evidence for the graphics processors');
  const headers = { 'content-type': 'application/json' };
  const [verdict, keySet] = await at('collateral', () =>
    Promise.all([
      fetchJson(`${address}/v3/attest/gpu`, { method: 'POST', headers, body: evidence }),
      fetchJson(`${address}/.well-known/jwks.json`),
    ]),
  );
  const said = readToken(verdict[0][1], keySet);
  const now = Date.now() / 1000;
  const isCurrent = said.nbf <= now + clockTolerance && said.exp > now - clockTolerance;
  must(said.iss === address && isCurrent, 'the verdict is not valid now');
  must(fromHex(said.eat_nonce, 32).equals(fromHex(nonce, 32)), 'the verdict is for another nonce');
  must(said['x-nvidia-overall-att-result'] === true, 'the graphics processors were refused');
}

function readToken(token, keySet) {
  const [head, claims, signature] = token.split('.');
  const { alg, kid } = decode(head);
  const jwk = keySet.keys.find((key) => key.kid === kid);
  must(alg === 'ES384' && jwk?.crv === 'P-384', 'the verdict is signed with an unknown key');
  const key = { key: createPublicKey({ key: jwk, format: 'jwk' }), dsaEncoding: 'ieee-p1363' };
  must(verify('sha384', Buffer.from(`${head}.${claims}`), key, Buffer.from(signature, 'base64url')), 'a false verdict');
  return decode(claims);
}

const decode = (part) => JSON.parse(Buffer.from(part, 'base64url'));
