// A worker is started with an empty environment, so what it needs to know of the model service stands here.

import backend from '../../backend.json';

export const settings = {
  // The backend hands these requests on with a key of its own and leaves their bodies alone, byte for byte.
  service: `${backend.address}/near`,
  models: { 'deepseek-v4-1-flash-1214': 'deepseek-ai/DeepSeek-V4-Flash' },
  makers: {
    intel: { address: 'https://api.trustedservices.intel.com' },
    nvidia: { address: 'https://nras.attestation.nvidia.com' },
  },
  // The service publishes no list of the software that it runs, so any is taken that genuine hardware vouches for. Name
  // the `system` of a report here once there is one to trust. It changes with each version of the service's programs.
  systems: undefined,
};
