import { fenced } from '../steps.mjs';

const reply = `## Owls of the park

A reply can hold **strong** words, *emphasis*, ~~second thoughts~~, \`code\` and [links](https://example.org/owls).

### Where to look
- In the old oak, after sunset
  - Listen first: the tawny owl calls before it flies
- Above the stable

1. Walk slowly.
2. Keep the torch low.

> An owl has seen you long before you see it.

| Owl | Heard from | Wingspan |
|:--|:-:|--:|
| Tawny owl | October | 95 cm |
| Barn owl | March | 90 cm |
| Little owl | February | 55 cm |

---

This picks the ones that are worth a walk tonight:

${fenced('const tonight = owls.filter((owl) => owl.months.includes(new Date().getMonth()));\nconsole.log(tonight);', 'js')}`;

export default {
  example: 'Show me some formatting',
  words: /^(?:please,? )?show me (?:some )?(?:formatting|markdown)(?:,? please)?[.!]?$/i,

  *work() {
    return reply;
  },
};
