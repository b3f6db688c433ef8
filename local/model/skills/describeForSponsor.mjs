// What resources/workers/ad-summary.mjs asks, and no user.
export default {
  words: /^Describe this conversation: \{"message":/,

  *work() {
    return 'Question: Help with a software project.\nAnswer: The practice model showed what it can do.';
  },
};
