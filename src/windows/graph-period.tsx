import { periods } from '../hub/value-history';
import type { Layer } from '../state/layers';
import { Dialog } from '../ui/dialog';
import { TextKey } from '../ui/keys';
import './graph-period.css';

export function GraphPeriodMenu({ layer: { given: current, close } }: { layer: Layer<'graph-period'> }) {
  return (
    <Dialog label="Period" class="graph-period" onDismiss={() => close()}>
      {periods.map((period) => (
        <TextKey key={period} lit={period === current} onClick={() => close(period)}>
          {period}
        </TextKey>
      ))}
    </Dialog>
  );
}
