/** What the services do wrong on purpose, so that a test can see how the program takes it. Normally nothing. */
export class Faults {
  #name = '';
  #rest = [];

  /** `line` is a name and what belongs to it, such as "status 503 120". */
  set(line) {
    [this.#name, ...this.#rest] = line.trim().split(/\s+/);
  }

  is(...names) {
    return names.includes(this.#name);
  }

  /** What stands behind the name, or nothing if another fault is set. */
  of(name) {
    return this.is(name) ? this.#rest : undefined;
  }
}
