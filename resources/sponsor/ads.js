// Shows one sponsored line in #slot. It loads nothing: its one request goes through `host.ads`, which adds the account's
// token outside this page. `host.height` takes the height, a status and one report of the delivery.

const patience = 10_000;
const arrow = `<svg width="14" height="14" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.5"
  stroke-linecap="round" stroke-linejoin="round"><path d="M9 6.7s6.9-.6 7.9.4.4 7.9.4 7.9M16.5 7.5l-10 10"/></svg>`;

/** Undefined when the site has none. */
async function requestAd() {
  const { question, answer } = sponsorSummary;
  const body = JSON.stringify({ placement: placementID, working: workingBanner, question, answer });
  const ad = JSON.parse((await host.ads({ path: '/api/talvoro/v1/monetize/append', body })) || 'null');
  const isWhole = [ad?.brandName, ad?.adText, ad?.clickUrl].every((text) => typeof text === 'string' && text.trim());
  return isWhole && isSafe(ad.clickUrl) ? ad : undefined;
}

function isSafe(address) {
  const { protocol, username, password } = new URL(address);
  return protocol === 'https:' && !username && !password;
}

function show({ brandName, adText, clickUrl }) {
  const part = (className, textContent) => Object.assign(document.createElement('span'), { className, textContent });
  const [initial] = new Intl.Segmenter().segment(brandName.trim());
  const mark = part('mark', 'Sponsored');
  mark.insertAdjacentHTML('beforeend', arrow);
  const link = Object.assign(document.createElement('a'), { href: clickUrl, draggable: false });
  link.append(part('icon', initial.segment.toUpperCase()), part('brand', brandName), part('text', adText), mark);
  document.getElementById('slot').append(link);
  host.height(link.offsetHeight);
}

const answered = requestAd().then(
  (ad) => ({ ad, status: ad ? 'Shown · Talvoro' : 'No ad returned' }),
  () => ({ status: 'Request failed' }),
);
const timeOver = new Promise((resolve) => setTimeout(resolve, patience, { status: 'Timed out' }));

Promise.race([answered, timeOver]).then(({ ad, status }) => {
  if (ad) show(ad);
  host.height(status);
  host.height({ attempted: ['talvoro'], filled: Boolean(ad) });
});
