import type { Layer } from '../src/state/layers';
import { kindOf } from '../src/tiles/kinds';
import { ComponentWindow } from '../src/windows/component-window';
import { groups } from './tiles/groups';

/** The window of every tile that opens one, in each of that tile's states. */
export function WindowSheet() {
  return groups.flatMap(({ title, specimens }) => {
    const opened = specimens.flatMap(([state, record]) => {
      const window = kindOf(record)?.window;
      return window ? [{ state, given: { id: String(record.id), window } }] : [];
    });
    if (!opened.length) return [];
    return (
      <section key={title}>
        <h2 class="A22L">{title}</h2>
        <div class="specimens windows">
          {opened.map(({ state, given }) => (
            <div key={given.id} class="specimen still-dialog B15I">
              {state}
              <ComponentWindow layer={{ id: 0, kind: 'component', given, close() {} } as Layer<'component'>} />
            </div>
          ))}
        </div>
      </section>
    );
  });
}
