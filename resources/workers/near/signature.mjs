import { createPublicKey, verify } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { fromHex, hash } from './bytes.mjs';
import { fetchJson } from './fetching.mjs';
import { mayPass, must } from './problems.mjs';

/** Fetches what was signed for the reply with this id. */
export async function findSignature(service, id, headers) {
  const url = `${service}/signature/${encodeURIComponent(id)}?signing_algo=ed25519`;
  for (let wait = 250; ; wait *= 2) {
    try {
      return await fetchJson(url, { headers });
    } catch (error) {
      // It may be stored a moment after the reply.
      if ((error.status !== 404 && !mayPass(error)) || wait > 4000) throw error;
      await pause(wait);
    }
  }
}

/** `keys` are those of verified machines; the signature must be by one of the kind that it names. */
export function checkSignature(signature, { model, request, reply, keys }) {
  const sums = `${hash('sha256', request).toString('hex')}:${hash('sha256', reply).toString('hex')}`;
  const texts = { provider_tee: `${model}:${sums}`, gateway: sums };
  const kind = signature.signature_kind;
  must(Object.hasOwn(texts, kind) && signature.text === texts[kind], 'the signature is for other bytes');

  const key = fromHex(signature.signing_address, 32);
  must(
    signature.signing_algo === 'ed25519' && keys[kind].some((known) => known.equals(key)),
    'signed by an unknown key',
  );
  const jwk = { kty: 'OKP', crv: 'Ed25519', x: key.toString('base64url') };
  const publicKey = createPublicKey({ key: jwk, format: 'jwk' });
  must(verify(null, Buffer.from(signature.text), publicKey, fromHex(signature.signature, 64)), 'a false signature');
}
