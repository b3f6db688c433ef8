import { answerLines } from './answerLines.mjs';
import { Exchange } from './Exchange.mjs';

/**
 * Takes each line of the standard input to the model service.
 *
 * `service` is the address of the model service, `models` maps our names of models to its own. `makers` says where the
 * makers of its processors vouch for them, and `systems` which software may run there.
 */
export function serve(settings) {
  const exchange = new Exchange(settings);
  answerLines((line) => exchange.answer(line));
}
