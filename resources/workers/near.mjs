// The program gives every message for the model to this script and shows only what it hands back.

import { serve } from './near/serve.mjs';
import { settings } from './near/settings.mjs';

serve(settings);
