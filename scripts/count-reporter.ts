import type { Reporter, TestModule } from 'vitest/node';

/** Closes the run with one plain line that anyone, and any machine, can read. */
export default class CountReporter implements Reporter {
  #line = '';

  onTestRunEnd(modules: readonly TestModule[], unhandled: readonly unknown[]) {
    let passed = 0;
    // A file that can't be loaded holds no tests, and is a failure all the same; so is an error outside of any test.
    let failed = unhandled.length + modules.filter((module) => !module.ok() && module.errors().length).length;
    for (const module of modules)
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        if (state === 'passed') passed++;
        else if (state === 'failed') failed++;
      }
    this.#line = `${passed} passed, ${failed} failed`;
    process.once('exit', () => console.log(this.#line));
  }
}
