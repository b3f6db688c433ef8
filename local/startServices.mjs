import { mkdirSync, writeFileSync } from 'node:fs';
import { Accounts } from './backend/Accounts.mjs';
import { Backend } from './backend/Backend.mjs';
import { Providers } from './backend/Providers.mjs';
import { workingBannerFor } from './backend/Sponsors.mjs';
import { Faults } from './Faults.mjs';
import { Keys } from './Keys.mjs';
import { ModelService } from './model/ModelService.mjs';
import { practiceModel } from './model/practice.mjs';

/**
 * Starts the backend and the model service, which keep their files in `folder`. Gives the `environment` for the program,
 * the `ports` to ask for next time, what a worker must know of the `model` service, and `accounts` and `stop`.
 */
export async function startServices(
  folder,
  { ports = {}, answer = practiceModel, faults = new Faults(), sponsors, witness } = {},
) {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const keys = new Keys(folder);
  const accounts = new Accounts(`${folder}/accounts.json`, workingBannerFor(sponsors));
  const model = new ModelService({ accounts, answer, faults });
  const providers = new Providers();
  const backend = new Backend({ accounts, faults, keys, prompts: `${folder}/prompts.json`, providers, witness });
  await Promise.all([model.start(ports.model), backend.start(ports.backend), providers.start(ports.google)]);

  return {
    accounts,
    model: model.settings,
    ports: { model: model.port, backend: backend.port, google: providers.googlePort },
    environment: {
      BRINDLARK_BACKEND: backend.address,
      BRINDLARK_BACKEND_CERTIFICATE: keys.certificate,
      BRINDLARK_RESOURCES: writeWorkers(`${folder}/resources`, model.settings, sponsors === 'all'),
      BRINDLARK_PROMPT_KEY: keys.promptsPublic,
      BRINDLARK_SEARCH_KEY: keys.searchPublic,
      BRINDLARK_SITE: backend.site,
      // The same server under another name, or the redirect to the site would count as one of Apple's pages.
      BRINDLARK_APPLE_AUTHORIZATION: `https://localhost:${backend.port}${Providers.applePath}`,
      BRINDLARK_APPLE_DOMAIN: 'localhost',
      BRINDLARK_APPLE_CLIENT: Providers.client,
      BRINDLARK_GOOGLE_AUTHORIZATION: `http://127.0.0.1:${providers.googlePort}${Providers.googlePath}`,
    },
    stop() {
      model.stop();
      backend.stop();
      providers.stop();
    },
  };
}

// The program starts a worker with nothing but the script's path, so what differs from the real one stands in there.
function writeWorkers(resources, settings, summarises) {
  const moduleAt = (path) => JSON.stringify(new URL(`../resources/workers/${path}`, import.meta.url));
  const likeTheRealOne = (name) => `// Written at each start. The real worker, for the service on this machine.
import { serve } from ${moduleAt(`${name}/serve.mjs`)};
serve(${JSON.stringify(settings, undefined, 2)});
`;
  const withoutSummary = `// Written at each start. Without a summary there is no ad under a reply.
import { answerLines } from ${moduleAt('near/answerLines.mjs')};
answerLines(() => ({}));
`;
  mkdirSync(`${resources}/workers`, { recursive: true });
  writeFileSync(`${resources}/workers/near.mjs`, likeTheRealOne('near'));
  writeFileSync(`${resources}/workers/ad-summary.mjs`, summarises ? likeTheRealOne('ad-summary') : withoutSummary);
  return resources;
}
