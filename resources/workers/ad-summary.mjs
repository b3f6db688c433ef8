// Writes the two lines that a sponsor's page is told of a message and its reply.

import { serve } from './ad-summary/serve.mjs';
import { settings } from './near/settings.mjs';

serve(settings);
