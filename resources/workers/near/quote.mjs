import qvl from '@phala/dcap-qvl';
import { at, must } from './problems.mjs';

// "OutOfDate" machines lack a recent update of their processor's firmware. The service has some and its own checks pass them.
const acceptedStates = ['UpToDate', 'OutOfDate', 'TDRelaunchAdvised'];

/**
 * What the processor says of the system that runs on it. `root` is the certificate that all signatures of its maker go
 * back to, in Base64; without one it is Intel's. A machine in debug mode, whose memory can be read from outside, is refused.
 */
export async function readQuote(quote, { address, root }) {
  qvl.Quote.parse(quote); // What is no quote at all must not pass for missing collateral.
  const collateral = await at('collateral', () => qvl.getCollateral(address, quote, { timeoutMs: 15_000 }));
  // What its maker has already signed can't be of the future, so a clock that says so is slow.
  const issued = [collateral.tcb_info, collateral.qe_identity].map((text) => Date.parse(JSON.parse(text).issueDate));
  const now = Math.max(Date.now(), ...issued) / 1000;
  const seen = new qvl.QuoteVerifier(root && Buffer.from(root, 'base64')).verify(quote, collateral, now);
  must(acceptedStates.includes(seen.status), `the platform is ${seen.status}`);
  return seen.report.asTd10();
}
