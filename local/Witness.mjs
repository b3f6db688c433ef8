/** Notes what the backend and the site are asked in a test, and holds the answers that the test has chosen. */
export class Witness {
  /** Each with its `path`, `headers` and `body`. The path is without the secret. */
  asked = [];
  #answers = new Map();

  /** The next request for `path` gets this `status`, these `headers` and this `body`. */
  answerNext({ path, ...answer }) {
    this.#answers.set(path, answer);
  }

  /** Gives the chosen answer, if there is one. */
  hear(path, headers, body) {
    this.asked.push({ path, headers, body: String(body) });
    const answer = this.#answers.get(path);
    this.#answers.delete(path);
    return answer;
  }
}
